import type {SimpleQuestion} from '../../../ui/windows/simple-dialog';
import type {VM} from '../../../vm/virtual-machine';
import {pageStoreMade} from '../page-store';
import {showSimpleDialog, type SimpleDialogConfig} from '../reducers/modals';

type Question = Omit<SimpleDialogConfig, 'onOk' | 'onCancel'>;
type IsMeant = SimpleDialogConfig['isMeant'];

async function ask<T>(question: Question, onOk: (text?: string) => T, cancelled: T): Promise<T> {
  // Questions may come before the editor's store, which holds the one that is shown.
  const {dispatch} = await pageStoreMade;
  return new Promise(resolve =>
    dispatch(
      showSimpleDialog({
        ...question,
        onOk: text => resolve(question.isMeant?.() === false ? cancelled : onOk(text)),
        onCancel: () => resolve(cancelled)
      })
    )
  );
}

/**
 * The editor's own boxes, for whoever can wait for the answer. They leave the page running, unlike the browser's. One
 * that is no longer meant closes by itself, and counts as cancelled.
 */
export const showAlert = (title: string, message: string, isMeant?: IsMeant): Promise<void> =>
  ask({type: 'alert', title, message, isMeant}, () => {}, undefined);
export const showConfirm = (
  title: string,
  message: string,
  answers?: SimpleQuestion['answers'],
  isMeant?: IsMeant
): Promise<boolean> => ask({type: 'confirm', title, message, answers, isMeant}, () => true, false);
/** Null when the user cancels. */
export const showPrompt = (
  title: string,
  message: string,
  defaultValue = '',
  isMeant?: IsMeant
): Promise<string | null> =>
  ask<string | null>({type: 'prompt', title, message, defaultValue, isMeant}, text => text ?? '', null);

/** The question before anything is deleted. `verb` is for the button, if that is another one than "Delete". */
export const confirmDeletion = (title: string, message: string, isMeant?: IsMeant, verb?: string): Promise<boolean> =>
  showConfirm(title, message, {yes: verb, deletes: true}, isMeant);

/** What a question about the open project is meant for. */
export function whileOpen(vm: VM): () => boolean {
  const {number} = vm.lastLoad;
  return () => vm.lastLoad.number === number;
}

/** What a question about the sprite or the stage is meant for whose code is shown. */
export function whileEdited(vm: VM): () => boolean {
  const {editingTarget} = vm;
  return () => vm.editingTarget === editingTarget;
}
