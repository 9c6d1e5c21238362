import type {Dispatch} from 'redux';
import type {SimpleQuestion} from '../../ui/windows/simple-dialog';
import {showSimpleDialog} from '../reducers/modals';

let dispatch: Dispatch;

/** Told once, as the editor's store is made: it holds the question that is shown. */
export function showQuestionsThrough(store: {dispatch: Dispatch}): void {
  dispatch = store.dispatch;
}

function ask<T>(question: SimpleQuestion, onOk: (text?: string) => T, cancelled: T): Promise<T> {
  return new Promise(resolve =>
    dispatch(
      showSimpleDialog({
        ...question,
        onOk: text => resolve(onOk(text)),
        onCancel: () => resolve(cancelled)
      })
    )
  );
}

/** The editor's own boxes, for whoever can wait for the answer. */
export const showAlert = (title: string, message: string): Promise<void> =>
  ask({type: 'alert', title, message}, () => {}, undefined);
export const showConfirm = (title: string, message: string, answers?: SimpleQuestion['answers']): Promise<boolean> =>
  ask({type: 'confirm', title, message, answers}, () => true, false);
/** Null when the user cancels. */
export const showPrompt = (title: string, message: string, defaultValue = ''): Promise<string | null> =>
  ask<string | null>({type: 'prompt', title, message, defaultValue}, text => text ?? '', null);
