/*
 * Lets the user pick a costume from the library and adds it to the project, through the same
 * LibraryComponent as the backdrops. It also exports the function that turns a library item into
 * its picture addresses, which the backdrop library uses too.
 */
import {defineMessages} from 'react-intl';
import {libraryAddress, loadCostumeLibraryData, type LibraryCostume} from '../../base/media/library-data';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeCostumeLibrary} from '../../base/reducers/modals';
import {addLibraryCostume} from '../../panes/costumes/add-costumes';
import {LibraryComponent} from './library';
import {spriteTags} from './tags';
import {TrademarkNote} from './trademark-note';
import {useLibraryData} from './use-library-data';

const messages = defineMessages({title: {id: 'gui.costumeLibrary.chooseACostume', defaultMessage: 'Choose a Costume'}});

/**
 * Returns a list with a single address, the library address joined to the file name by a slash:
 * "abc.svg" gives the library address followed by "/abc.svg".
 */
export const costumePictures = ({md5ext}: LibraryCostume): string[] => [`${libraryAddress()}/${md5ext}`];

/**
 * No target id is passed on a choice, unlike for backdrops, so addLibraryCostume decides where the
 * costume goes.
 */
export default function CostumeLibrary() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  // useLibraryData is a hook called inside the markup, so no early return may come before this
  // point, or the order of hooks would change between renders.
  return (
    <LibraryComponent
      id="costumeLibrary"
      title={messages.title}
      data={useLibraryData(loadCostumeLibraryData)}
      tags={spriteTags}
      picturesOf={costumePictures}
      note={<TrademarkNote />}
      onItemSelected={item => void addLibraryCostume(vm, item)}
      onRequestClose={() => dispatch(closeCostumeLibrary())}
    />
  );
}
