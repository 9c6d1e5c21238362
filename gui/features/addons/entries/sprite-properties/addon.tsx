/*
 * Shows or hides the properties of the sprite through two opposite classes on the body, which the
 * style sheet can go by. One state decides it, changed by an info button in the selected tile, a
 * close button in the panel, a double click in the list or, if set so, the pointer leaving the
 * sprite pane. Both buttons are portals into elements that belong to the editor, so these are
 * looked up again whenever the targets change.
 */
import {ChevronUp, Info} from 'lucide-react';
import {useEffect, useLayoutEffect, useState, type MouseEvent} from 'react';
import {createPortal} from 'react-dom';
import {useAppSelector} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {useAddonSetting} from '../../use-addon-setting';
import style from './userstyle.css?inline';

const PANE = '[class*="sprite-selector_sprite-selector"]';
const LIST = '[class*="sprite-selector_scroll-wrapper"]';
const PANEL = '[class*="sprite-info_sprite-info"]';
const SELECTED = `${LIST} [class*="sprite-selector-item_is-selected"] [data-addon-slot="sprite-tile"]`;

const run: Userscript = ({addon, msg}) => {
  addon.tab.show(function Properties() {
    const isAutomatic = useAddonSetting(addon, 'autoCollapse');
    // Read once as the starting state: with automatic folding the panel starts hidden whatever
    // hideByDefault says, and later changes of that setting do not move it.
    const [isShown, setIsShown] = useState(!isAutomatic && !addon.settings.get('hideByDefault'));
    const [places, setPlaces] = useState<{tile: Element | null; panel: Element | null}>({tile: null, panel: null});
    // Another tile may be the selected one, and the stage has none.
    const targets = useAppSelector(state => state.scratchGui.targets);
    useEffect(() => {
      const [tile, panel] = [document.querySelector(SELECTED), document.querySelector(PANEL)];
      // Keeping the known object when both elements are the same spares a render, as the targets
      // change far more often than the tile or the panel.
      setPlaces(known => (tile === known.tile && panel === known.panel ? known : {tile, panel}));
    }, [targets]);
    // Runs before the browser paints, so the panel does not flash in the wrong state. The clean-up
    // removes both classes, and nothing of the addon stays on the body.
    useLayoutEffect(() => {
      document.body.classList.toggle('kq-show-sprite-properties', isShown);
      document.body.classList.toggle('kq-hide-sprite-properties', !isShown);
      return () => document.body.classList.remove('kq-show-sprite-properties', 'kq-hide-sprite-properties');
    }, [isShown]);
    useEffect(() => {
      // One signal removes whichever listeners were added, so a change of the setting leaves none
      // behind.
      const events = new AbortController();
      const doubleClick = ({target}: Event): void => {
        if ((target as Element).closest(LIST)) setIsShown(was => !was);
      };
      const move = ({target}: Event): void => {
        // The dial of the direction lies over the page.
        if (!(target as Element).closest(`${PANE}, .Popover-body`)) setIsShown(false);
      };
      document.addEventListener('dblclick', doubleClick, {signal: events.signal});
      if (isAutomatic) document.addEventListener('pointerover', move, {signal: events.signal});
      return () => events.abort();
    }, [isAutomatic]);
    const toggle = (event: MouseEvent): void => {
      // The info button lies inside a tile, and its click should not go on to handlers further
      // out.
      event.stopPropagation();
      setIsShown(!isShown);
    };
    const title = msg(isShown ? 'close' : 'open');
    return (
      <>
        {places.tile?.isConnected &&
          createPortal(
            <button
              type="button"
              className="kq-sprite-properties-info-btn"
              title={title}
              aria-label={title}
              aria-expanded={isShown}
              onMouseDown={event => event.stopPropagation()}
              onClick={toggle}
            >
              <Info size={14} />
            </button>,
            places.tile
          )}
        {places.panel?.isConnected &&
          createPortal(
            <button
              type="button"
              className="kq-sprite-properties-close-btn"
              title={msg('close')}
              aria-label={msg('close')}
              onClick={toggle}
            >
              <ChevronUp size={14} />
            </button>,
            places.panel
          )}
      </>
    );
  });
};

export const resources = {'userscript.js': run, 'userstyle.css': style};
