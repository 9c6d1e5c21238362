import type {Question, ShellWindow} from '../../platform/desktop-runtime';
import {desktop} from '../desktop';
import {translate} from '../l10n/translate';
import {APP_NAME} from '../product';

type Choice = Omit<Question, 'title' | 'preferred' | 'dismissed'> & {dismissed?: number};

/** Index of the chosen button. Dismissing stands for the first one, unless the question says otherwise. */
export function askUser(question: Choice): Promise<number> {
  return desktop().ask({title: APP_NAME, preferred: 0, dismissed: 0, ...question});
}

/** Something to read; resolves when it has been closed. */
export async function tellUser(
  kind: Question['kind'],
  message: string,
  more: {detail?: string; over?: ShellWindow} = {}
): Promise<void> {
  await askUser({kind, message, ...more, buttons: [translate('prompt.ok')]});
}

/** What a page gets for its own `alert`. */
export function alert(over: ShellWindow, message: unknown): Promise<void> {
  return tellUser('info', String(message), {over});
}

export async function confirm(over: ShellWindow, message: unknown): Promise<boolean> {
  const buttons = [translate('prompt.ok'), translate('prompt.cancel')];
  return (await askUser({kind: 'info', message: String(message), over, buttons, dismissed: 1})) === 0;
}
