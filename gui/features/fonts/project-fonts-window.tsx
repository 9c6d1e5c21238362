/*
 * Puts the project's fonts into a modal window of their own, without the choice of an interface
 * font. Closing goes by 'fontsModal', the key under which the feature registers this window, and
 * not by the 'fontModal' id of the modal itself.
 */
import {useIntl} from 'react-intl';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {ProjectFonts} from './project-fonts';
import styles from './fonts.module.css';

/** From the list of fonts in the paint editor. */
export default function FontsModal() {
  const dispatch = useAppDispatch();
  const title = useIntl().formatMessage({id: 'zp.fonts.title', defaultMessage: 'Fonts'});
  return (
    <WindowedModal
      id="fontModal"
      centered
      contentLabel={title}
      width={520}
      height={560}
      onRequestClose={() => dispatch(closeModal('fontsModal'))}
    >
      <div className={styles.manager}>
        <ProjectFonts />
      </div>
    </WindowedModal>
  );
}
