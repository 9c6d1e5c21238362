/*
 * Lets the user pick a backdrop from the library and adds it to the stage. The shared
 * LibraryComponent does the display; this component supplies the data, the tags, the picture
 * addresses and what happens on a choice or on closing.
 */
import {defineMessages} from 'react-intl';
import {loadBackdropLibraryData} from '../../base/media/library-data';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeBackdropLibrary} from '../../base/reducers/modals';
import {addLibraryCostume} from '../../panes/costumes/add-costumes';
import {costumePictures} from './costume-library';
import {LibraryComponent} from './library';
import {backdropTags} from './tags';
import {useLibraryData} from './use-library-data';

const messages = defineMessages({
  title: {id: 'gui.costumeLibrary.chooseABackdrop', defaultMessage: 'Choose a Backdrop'}
});

/**
 * The id of the stage goes along with the item, so the backdrop lands there even while a sprite is
 * being edited. It is looked up at the moment of the choice, and a stage must exist by then.
 */
export default function BackdropLibrary() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  return (
    <LibraryComponent
      id="backdropLibrary"
      title={messages.title}
      data={useLibraryData(loadBackdropLibraryData)}
      tags={backdropTags}
      picturesOf={costumePictures}
      look="backdrops"
      onItemSelected={item => void addLibraryCostume(vm, item, vm.runtime.getTargetForStage()!.id)}
      onRequestClose={() => dispatch(closeBackdropLibrary())}
    />
  );
}
