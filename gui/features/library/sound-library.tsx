/*
 * Fills the library window with sounds. The tags are those that the loaded sounds carry, and a
 * preview object lets the user listen. The chosen sound is added to the VM without waiting for the
 * result.
 */
import {useMemo, useState} from 'react';
import {defineMessages} from 'react-intl';
import {loadSoundLibraryData} from '../../base/media/library-data';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeSoundLibrary} from '../../base/reducers/modals';
import {addLibrarySound} from '../../panes/sounds/add-sounds';
import {LibraryComponent} from './library';
import {SoundPreview} from './sound-preview';
import {usedTags} from './tags';
import {useLibraryData} from './use-library-data';

const messages = defineMessages({title: {id: 'gui.soundLibrary.chooseASound', defaultMessage: 'Choose a Sound'}});
/**
 * One shared array, so each sound gets the same empty list at every render.
 */
const noPictures: string[] = [];

export default function SoundLibrary() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const data = useLibraryData(loadSoundLibraryData);
  // Made once: another object at each render would make the library window stop the sound through
  // its cleanup.
  const [preview] = useState(() => new SoundPreview(vm));
  return (
    <LibraryComponent
      id="soundLibrary"
      title={messages.title}
      data={data}
      tags={useMemo(() => usedTags(data ?? []), [data])}
      picturesOf={() => noPictures}
      look="sounds"
      preview={preview}
      onItemSelected={sound => void addLibrarySound(vm, sound)}
      onRequestClose={() => dispatch(closeSoundLibrary())}
    />
  );
}
