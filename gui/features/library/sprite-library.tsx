/*
 * Fills the library window with sprites and adds the chosen one to the project. The pictures of a
 * tile are the costumes of its sprite, so they can take turns under the pointer. After adding, the
 * editor turns to the blocks tab.
 */
import {defineMessages} from 'react-intl';
import {placeSpriteRandomly} from '../../base/media/import-files';
import {libraryAddress, loadSpriteLibraryData, type LibrarySprite} from '../../base/media/library-data';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {activateTab, BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {closeSpriteLibrary} from '../../base/reducers/modals';
import {LibraryComponent} from './library';
import {spriteTags} from './tags';
import {TrademarkNote} from './trademark-note';
import {useLibraryData} from './use-library-data';

const messages = defineMessages({title: {id: 'gui.spriteLibrary.chooseASprite', defaultMessage: 'Choose a Sprite'}});

/**
 * Stands outside the component so that it stays the same function and the window can keep its
 * pictures.
 */
const picturesOf = ({costumes}: LibrarySprite): string[] => costumes.map(({md5ext}) => `${libraryAddress()}/${md5ext}`);

export default function SpriteLibrary() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const add = async (sprite: LibrarySprite): Promise<void> => {
    // The copy is shallow: fields set on it do not reach the entry of the loaded list. The tab
    // changes only once the sprite is there; if adding fails, it stays.
    await vm.addSprite(JSON.stringify(placeSpriteRandomly({...sprite})));
    dispatch(activateTab(BLOCKS_TAB_INDEX));
  };
  return (
    <LibraryComponent
      id="spriteLibrary"
      title={messages.title}
      data={useLibraryData(loadSpriteLibraryData)}
      tags={spriteTags}
      picturesOf={picturesOf}
      note={<TrademarkNote />}
      onItemSelected={sprite => void add(sprite)}
      onRequestClose={() => dispatch(closeSpriteLibrary())}
    />
  );
}
