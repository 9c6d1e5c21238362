import type {AbstractWindow} from '../windows/abstract-window';
import {log, recordCrash, type Death} from '../files/diagnostics-log';
import {translate} from '../l10n/translate';
import {clearMemoryCache} from '../schemes/file-cache';
import {askUser, tellUser} from './prompts';

/** A process that is started again and again, and dies each time, must not trap the user in dialogs. */
const MESSAGE_COOLDOWN_MS = 60_000;
/** Until a user who waits is asked again. */
const SILENCE_PAUSE_MS = 30_000;
const lastShown = new Map<string, number>();

/** A page's process has died. Its window may know what to do; if not, the user is told. */
export async function handlePageGone(owner: AbstractWindow, reason: string, exitCode: number): Promise<void> {
  const {window} = owner;
  const death = {type: 'Renderer', reason, exitCode};
  const recorded = recordCrash({...death, url: window.page.url, windowId: window.id});
  releaseMemoryAfterOom(reason);
  const outcome = await owner.handleRendererProcessGone({reason, exitCode});
  if (outcome === 'reloaded') {
    const text = owner.reopensFile() ? 'crash.recovered.description' : 'crash.recovered.without-file';
    const detail = translate(text, {reason: describeReason(reason)});
    const lead = owner.showRestorePoints ? [translate('crash.recovered.restore-points')] : [];
    const answer = await askUser({
      kind: 'warning',
      message: translate('crash.recovered.title'),
      detail,
      over: window,
      buttons: [...lead, translate('prompt.ok')],
      dismissed: lead.length
    });
    if (answer === 0) owner.showRestorePoints?.();
  } else if (!outcome) {
    await showCrashMessage(death, owner);
  }
  await recorded;
}

/** A script keeps a page from answering, also from closing. Only its user knows whether that will end. */
export async function handleSilentPage({window}: AbstractWindow, again: Promise<void>): Promise<void> {
  let isSilent = true;
  void again.then(() => {
    isSilent = false;
  });
  while (isSilent) {
    const buttons = [translate('silent.wait'), translate('silent.stop'), translate('silent.close')];
    const answer = await askUser({
      kind: 'warning',
      over: window,
      message: translate('silent.title'),
      detail: translate('silent.detail'),
      buttons,
      until: again
    });
    if (answer === 1) await window.page.interrupt().catch(() => {});
    if (answer === 2) await window.destroy();
    await Promise.race([again, new Promise(resolve => setTimeout(resolve, SILENCE_PAUSE_MS).unref())]);
  }
}

/** Any other process of the desktop runtime has died. */
export async function handleHelperGone(type: string, reason: string, exitCode: number): Promise<void> {
  const death = {type, reason, exitCode};
  const recorded = recordCrash(death);
  releaseMemoryAfterOom(reason);
  await showCrashMessage(death);
  await recorded;
}

function releaseMemoryAfterOom(reason: string): void {
  if (reason !== 'oom') return;
  clearMemoryCache();
  log('Out of memory: released the main process protocol cache');
}

async function showCrashMessage({type, reason, exitCode}: Death, owner?: AbstractWindow): Promise<void> {
  if (!shouldShowMessage(`${type}:${reason}`)) return;
  const detail = translate('crash.description', {type, reason: describeReason(reason), code: String(exitCode)});
  await tellUser('error', translate('crash.title'), {detail, over: owner?.window});
}

/** What is not shown does not lengthen the pause. */
export function shouldShowMessage(key: string, now = Date.now()): boolean {
  const last = lastShown.get(key);
  if (last !== undefined && now - last < MESSAGE_COOLDOWN_MS) return false;
  lastShown.set(key, now);
  return true;
}

const describeReason = (reason: string): string => (reason === 'oom' ? 'out of memory' : reason);
