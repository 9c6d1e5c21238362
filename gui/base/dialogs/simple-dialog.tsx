/*
 * Draws the one question held in the store and hands its answer to the page's callbacks, then to
 * the question's own. A store subscription, not rendering, decides which question is open, and a
 * ref remembers it. Whoever empties or replaces that ref gives the answer, so a late click finds
 * nothing left to settle.
 */
import {useEffect, useRef} from 'react';
import {useStore} from 'react-redux';
import {SimpleDialog} from '../../../ui/windows/simple-dialog';
import {useAppDispatch, useAppSelector, type AppState} from '../reducers/app-state';
import {closeModal, type SimpleDialogConfig} from '../reducers/modals';

interface Answers {
  onOk?: (text: string) => void;
  onCancel?: () => void;
}

/** Shows the dialog that the store asks for. Each one is answered exactly once. */
export function SimpleDialogContainer({onOk, onCancel}: Answers) {
  const config = useAppSelector(state => state.scratchGui.modals.simpleDialogConfig);
  const isOpen = useAppSelector(state => state.scratchGui.modals.simpleDialog);
  const dispatch = useAppDispatch();
  const store = useStore<AppState>();
  const open = useRef<SimpleDialogConfig | null>(null);

  // Also a question that is replaced before it was ever drawn gets its answer.
  useEffect(() => {
    const follow = (): void => {
      const last = open.current;
      const asked = store.getState().scratchGui.modals.simpleDialogConfig;
      if (asked && asked !== last) {
        // Set before the old question is cancelled, as its callback may change the store and so
        // run `follow` again.
        open.current = asked;
        last?.onCancel?.();
      }
      const shown = open.current;
      // A question without `isMeant` yields undefined here and stays open.
      if (shown?.isMeant?.() !== false) return;
      // Emptied before the dispatch, which calls `follow` at once and would otherwise find the
      // same question to close again.
      open.current = null;
      store.dispatch(closeModal('simpleDialog'));
      shown.onCancel?.();
    };
    follow();
    return store.subscribe(follow);
  }, [store]);

  if (!isOpen || !config) return null;

  const settle = (answer: () => void): void => {
    if (open.current !== config) return;
    open.current = null;
    dispatch(closeModal('simpleDialog'));
    // Comes last, so that a question asked by the answer is not closed along with this one.
    answer();
  };
  return (
    <SimpleDialog
      // Another question starts with a field of its own.
      key={keyOf(config)}
      {...config}
      onOk={text =>
        settle(() => {
          onOk?.(text);
          config.onOk?.(text);
        })
      }
      onCancel={() =>
        settle(() => {
          onCancel?.();
          config.onCancel?.();
        })
      }
    />
  );
}

/**
 * Numbers each config object on first sight: the first gets 1, the next 2, and a redraw with the
 * same object keeps its number and the typed text.
 */
const keys = new WeakMap<object, number>();
let lastKey = 0;

function keyOf(config: object): number {
  if (!keys.has(config)) keys.set(config, ++lastKey);
  return keys.get(config)!;
}
