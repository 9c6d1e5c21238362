/*
 * Offers two looks for the blocks, of which the store holds the chosen one. Each entry asks the
 * store whether it is current, and a click dispatches its year; both keep the menu open, so the
 * tick can be seen to move.
 */
import {Check} from 'lucide-react';
import {MenuEntry, MenuGroup} from '../../../ui/menus/menu-list';
import {FormattedMessage} from 'react-intl';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {
  isTimeTravel2020,
  isTimeTravelNow,
  setTimeTravel,
  type TimeTravelYear
} from '../../base/reducers/editor/time-travel';
import {closeModeMenu, modeMenuOpen, openModeMenu} from '../../base/reducers/menus';
import {MenuOpener} from '../../base/menu-bar/menu-opener';
import styles from '../../base/menu-bar/menu-bar.module.css';

/**
 * Both entries are given the tick as their icon, and a class marks it on the one not chosen.
 */
const mark = (isChosen: boolean): string | undefined => (isChosen ? undefined : styles.unchecked);

/** The look of the blocks in another year. */
export function ModeMenu() {
  const dispatch = useAppDispatch();
  const open = useAppSelector(modeMenuOpen);
  const isNow = useAppSelector(isTimeTravelNow);
  const is2020 = useAppSelector(isTimeTravel2020);
  // Takes the year first and returns the click handler for it, so set('NOW') in the markup does
  // not yet change anything.
  const set = (year: TimeTravelYear) => (): void => {
    // Inline filter and height on the root element are removed before the year changes, even if
    // the current year is chosen again.
    const {style} = document.documentElement;
    style.removeProperty('filter');
    style.removeProperty('height');
    dispatch(setTimeTravel(year));
  };
  return (
    <MenuOpener
      dataItem="mode"
      label={{id: 'gui.menuBar.modeMenu', defaultMessage: 'Mode'}}
      open={open}
      onOpen={() => dispatch(openModeMenu())}
      onClose={() => dispatch(closeModeMenu())}
    >
      <MenuGroup>
        <MenuEntry icon={Check} className={mark(isNow)} checked={isNow} keepsOpen onClick={set('NOW')}>
          <FormattedMessage id="gui.menuBar.normalMode" defaultMessage="Normal mode" />
        </MenuEntry>
        <MenuEntry icon={Check} className={mark(is2020)} checked={is2020} keepsOpen onClick={set('2020')}>
          <FormattedMessage id="gui.menuBar.caturdayMode" defaultMessage="Caturday mode" />
        </MenuEntry>
      </MenuGroup>
    </MenuOpener>
  );
}
