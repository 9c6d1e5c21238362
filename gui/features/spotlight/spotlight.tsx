/*
 * Opens a quick search popup over the code editor and decides when, where and with what it opens.
 * A command callback, a message from the same origin and a middle or Shift click on the workspace
 * end in one function, which reads the palette anew and stores what the popup needs. The popup is
 * rendered only while that state is set, and closing clears it. The listeners live as long as the
 * component and are taken back when it goes.
 */
import {useCallback, useEffect, useRef, useState} from 'react';
import {useLatest} from '../../../ui/hooks/use-latest';
import {updateCallbacks} from '../../base/commands/operations';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {mainWorkspace} from '../../base/workspace/main-workspace';
import {findWorkplace, type Workplace} from '../../base/workspace/workplace';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {readPalette} from './block-types';
import {Popup} from './popup';
import {makeQuerier, type Answer} from './querier';
import type {Place} from './take-block';

interface Opened {
  id: number;
  isEverything: boolean;
  at: Place;
  workplace: Workplace | null;
  ask: (text: string) => Answer;
}

const MIDDLE = 1;

/** The quick search: over everything by its key, over blocks by a middle or Shift click beside the scripts. */
export function Spotlight() {
  const vm = useVm();
  const isCodeShown = useAppSelector(state => state.scratchGui.editorTab.activeTabIndex === BLOCKS_TAB_INDEX);
  const [opened, setOpened] = useState<Opened | null>(null);
  // A ref, as the pointer moves constantly and must not render anything anew.
  const pointer = useRef<Place>({x: 0, y: 0});
  const close = useCallback(() => setOpened(null), []);

  const open = (isEverything: boolean): void => {
    const workspace = mainWorkspace();
    if (!isCodeShown || !workspace) return;
    ScratchBlocksLoader.get().hideChaff();
    const ask = makeQuerier(readPalette(vm, ScratchBlocksLoader.get(), workspace));
    // Opening again while open raises the id, say from 1 to 2. As the popup's key it makes React
    // mount a fresh popup. The workplace found at first is kept, so it is not looked for while the
    // popup is there.
    setOpened(before => ({
      id: (before?.id ?? 0) + 1,
      isEverything,
      at: pointer.current,
      workplace: before ? before.workplace : findWorkplace(),
      ask
    }));
  };
  // The effect reads both through current, so it need not subscribe anew when they change.
  const latest = useLatest(open);
  const isOpen = useLatest(opened !== null);

  useEffect(() => {
    const follow = ({clientX: x, clientY: y}: PointerEvent): void => {
      pointer.current = {x, y};
    };
    const hear = ({origin, data}: MessageEvent): void => {
      if (origin === location.origin && data?.type === 'vn:spotlight') latest.current(true);
    };
    const ends = [updateCallbacks({openSpotlight: () => latest.current(true)})];
    document.addEventListener('pointermove', follow, true);
    document.addEventListener('pointerdown', follow, true);
    window.addEventListener('message', hear);
    // Loading may finish after the cleanup below. Callbacks added then would never be ended, since
    // the list has already been run.
    let isOver = false;
    ScratchBlocksLoader.load().then(
      () => {
        if (isOver) return;
        const {workspaceClick, deleteArea} = ScratchBlocksLoader.get().points;
        ends.push(
          workspaceClick.after((_, event) => {
            // The browser gives the focus to what was pressed only after that.
            if (event.button === MIDDLE || event.shiftKey) setTimeout(() => latest.current(false));
          }),
          deleteArea.instead((goOn, workspace, event) =>
            // Asked for each move of a drag: looking for the popup among thousands of blocks takes milliseconds.
            isOpen.current && isOverPopup(event) ? 2 : goOn(workspace, event)
          )
        );
      },
      () => {}
    );
    return () => {
      isOver = true;
      document.removeEventListener('pointermove', follow, true);
      document.removeEventListener('pointerdown', follow, true);
      window.removeEventListener('message', hear);
      for (const end of ends) end();
    };
  }, [latest, isOpen]);

  return opened && <Popup key={opened.id} {...opened} pointer={() => pointer.current} onClose={close} />;
}

/** A block that is dropped there goes back where it came from. */
function isOverPopup({clientX, clientY}: MouseEvent): boolean {
  // Without a popup there is no box, and the answer is false. A point exactly on the border counts
  // as outside.
  const box = document.querySelector('.kq-mcp-container')?.getBoundingClientRect();
  return Boolean(box && clientX > box.left && clientX < box.right && clientY > box.top && clientY < box.bottom);
}
