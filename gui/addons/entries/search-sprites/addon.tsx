/*
 * Shows a search field above the sprites and, while it holds a text, lets `findPlaces` decide what
 * the sprite list shows. The text lives in the component's state; each change of it ends the
 * former arrangement and starts one for the new text.
 */
import {useEffect, useState} from 'react';
import {SearchField} from '../../../../ui/controls/search-field';
import {listPoints, showInLists} from '../../../components/asset-list/list-points';
import type {Userscript} from '../../api';
import style from './search-bar.css?inline';
import {findPlaces} from './find-places';

const run: Userscript = ({addon, msg}) =>
  addon.tab.show(
    function Search() {
      const [query, setQuery] = useState('');
      useEffect(() => {
        const wanted = query.trim().toLowerCase();
        // Spaces alone count as no search, and the list keeps its usual arrangement.
        if (!wanted) return undefined;
        // What was found begins at the top.
        document.querySelector('[class*="sprite-selector_scroll-wrapper"]')?.scrollTo(0, 0);
        // What this returns ends the arrangement. React calls it before the next text takes effect
        // and when the field goes, so two searches never overlap. Lists of other kinds pass
        // through unchanged.
        return showInLists(
          listPoints.arrange.instead((goOn, kind, names) =>
            kind === 'sprite' ? findPlaces(names, wanted, goOn(kind, names)) : goOn(kind, names)
          )
        );
      }, [query]);
      return (
        <div className="kq-search-sprites-container">
          <SearchField
            className="kq-search-sprites-box"
            value={query}
            onChange={setQuery}
            placeholder={msg('placeholder')}
            onKeyDown={event => {
              if (event.key === 'Escape') setQuery('');
            }}
          />
        </div>
      );
    },
    {slot: 'above-sprites', order: 1}
  );

export const resources = {'userscript.js': run, 'search-bar.css': style};
