import {useEffect, useRef, useState} from 'react';
import {flushSync} from 'react-dom';
import {useLatest} from '../../../ui/hooks/use-latest';
import {updateCallbacks} from '../../base/commands/operations';
import {useAppDispatch} from '../../base/reducers/app-state';
import {activateTab, BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setShowBlocksHandler, setShowCodeTabHandler, setTextShown} from '../../base/code-tab';

interface PlinkenMode {
  /** The Code tab shows the project as text. */
  plinkenMode: boolean;
  /** The source editor has been asked to close. */
  exitRequested: boolean;
  /** How often it was asked for: each time it begins anew. */
  opened: number;
  onExit: () => void;
  onStay: () => void;
}

/** Whether the Code tab shows blocks or text, and the ways from one to the other. */
export function usePlinkenMode(): PlinkenMode {
  const dispatch = useAppDispatch();
  const [mode, setMode] = useState<'blocks' | 'text' | 'leaving'>('blocks');
  const [opened, setOpened] = useState(0);
  const waiting = useRef<Array<(isLeft: boolean) => void>>([]);
  const latest = useLatest(mode);

  useEffect(() => {
    const showTab = (): unknown => dispatch(activateTab(BLOCKS_TAB_INDEX));
    const showText = (): void => {
      showTab();
      setOpened(count => count + 1);
      setMode('text');
    };
    const showBlocks = (): Promise<boolean> => {
      // Only what is shown can be scrolled.
      flushSync(showTab);
      if (latest.current === 'blocks') return Promise.resolve(true);
      setMode('leaving');
      return new Promise(resolve => void waiting.current.push(resolve));
    };
    setShowCodeTabHandler(showText);
    setShowBlocksHandler(showBlocks);
    const end = updateCallbacks({
      togglePlinkenMode: () => (latest.current === 'blocks' ? showText() : void showBlocks())
    });
    return () => {
      setShowCodeTabHandler(null);
      setShowBlocksHandler(null);
      end();
    };
  }, [dispatch, latest]);

  useEffect(() => setTextShown(mode !== 'blocks'), [mode]);

  const settle = (isLeft: boolean): void => {
    flushSync(() => setMode(isLeft ? 'blocks' : 'text'));
    for (const resolve of waiting.current.splice(0)) resolve(isLeft);
  };
  return {
    plinkenMode: mode !== 'blocks',
    exitRequested: mode === 'leaving',
    opened,
    onExit: () => settle(true),
    onStay: () => settle(false)
  };
}
