/*
 * Shows the selected font and the recently used ones, with a button between them that leads to the
 * window for adding fonts. The lists take no props from here, so this page only arranges them and
 * opens that window.
 */
import {Plus} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import {WindowManager} from '../../../ui/windows/window-manager';
import {useAppDispatch} from '../../base/reducers/app-state';
import {openModal} from '../../base/reducers/modals';
import {RecentFonts, SelectedFont} from '../fonts/font-lists';
import {SectionHeader} from './section-page';
import styles from './settings.module.css';

/**
 * Both calls below must name the same window, so the id stands here once.
 */
const FONTS_WINDOW = 'vn-fonts-window';

/** The font of the interface. */
export function FontsPage() {
  const dispatch = useAppDispatch();
  return (
    <>
      <SectionHeader title={{id: 'zp.menuBar.fonts', defaultMessage: 'Fonts'}} />
      <h3 className={styles.subheading}>
        <FormattedMessage id="zp.fonts.selectedFont" defaultMessage="Selected font" />
      </h3>
      <SelectedFont />
      <button
        type="button"
        className={`button button-primary ${styles.last}`}
        onClick={() => {
          // Opening goes through the store, and raising through the window manager. The second
          // call matters when the window is already open behind another.
          dispatch(openModal(FONTS_WINDOW));
          WindowManager.bringToFront(FONTS_WINDOW);
        }}
      >
        <Plus size={16} />
        <FormattedMessage id="zp.fonts.addFont" defaultMessage="Add Font" />
      </button>
      <h3 className={styles.subheading}>
        <FormattedMessage id="zp.fonts.recentlyUsed" defaultMessage="Recently used" />
      </h3>
      <RecentFonts />
    </>
  );
}
