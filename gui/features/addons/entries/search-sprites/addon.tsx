/*
 * Puts a search field above the sprites and filters their list through the hook that arranges the
 * names of lists. While the query holds more than blanks, an effect replaces the arrangement of
 * sprites by what findPlaces picks from it; a changed query ends that hook before the next one
 * starts. The component also runs the arrangement itself to learn whether nothing was found.
 */
import {useEffect, useState} from 'react';
import {shallowEqual} from 'react-redux';
import {EmptySearch} from '../../../../../ui/controls/empty-state';
import {SearchField} from '../../../../../ui/controls/search-field';
import {listPoints, showInLists, useListVersion} from '../../../../panes/asset-list/list-points';
import {useAppSelector} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import style from './search-bar.css?inline';
import {findPlaces} from './find-places';

const run: Userscript = ({addon, msg}) =>
  addon.tab.show(
    function Search() {
      const [query, setQuery] = useState('');
      const names = useAppSelector(
        ({scratchGui: {targets}}) => Object.values(targets.sprites).map(({name}) => name),
        shallowEqual
      );
      useListVersion();
      // Effects run after the render, so right after a keystroke this still asks the hook of the
      // previous query; the answer is right only with a further render.
      const isEmpty = query.trim() !== '' && listPoints.arrange.run('sprite', names).length === 0;
      useEffect(() => {
        // findPlaces lowers the names but not the query, so that has to happen here.
        const wanted = query.trim().toLowerCase();
        if (!wanted) return undefined;
        // What was found begins at the top.
        document.querySelector('[class*="sprite-selector_scroll-wrapper"]')?.scrollTo(0, 0);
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
          {isEmpty && <EmptySearch query={query} onClear={() => setQuery('')} />}
        </div>
      );
    },
    {slot: 'above-sprites', order: 1}
  );

export const resources = {'userscript.js': run, 'search-bar.css': style};
