/*
 * Decides whether the editor can run here: functions can be built from text, the renderer is
 * supported, and no known harmful userscript is loaded. The two capability checks keep their first
 * answer, while the userscript check looks at the page again on each call.
 */
import {StageRenderer} from '../../platform/renderer';
import {guiLog} from '../../ui/desktop/gui-log';

const once = (check: () => boolean): (() => boolean) => {
  let known: boolean | undefined;
  // A remembered false is not nullish, so ??= keeps it and does not check again.
  return () => (known ??= check());
};

/** The stage needs WebGL. */
export const isRendererSupported = once(() => StageRenderer.isSupported());

/** Scripts run as functions that are built from text. */
export const canBuildScripts = once(() => {
  try {
    return typeof new Function('') === 'function';
  } catch {
    return false;
  }
});

const ACCEPTED = 'quiet_mode_accepted_by_user_who_knows_risks';

/** Scripts from outside that are known to damage projects. */
export function getUnsupportedUserscriptWarnings(): string[] {
  const {chibi} = globalThis as {chibi?: {version?: unknown} | null};
  // A version of '3' is old and 4 is not; a missing version counts as not old.
  const isOld = typeof chibi === 'object' && chibi !== null && chibi.version != null && Number(chibi.version) <= 3;
  if (!isOld) return [];
  const warnings = [
    'You are using an old version of the "Chibi" userscript that has known project corruption bugs. ' +
      'Please disable it, uninstall it, or update to version 4.'
  ];
  if (new URLSearchParams(location.search).get('ignore_unsupported_userscripts') !== ACCEPTED) return warnings;
  guiLog.error('Ignoring unsupported userscripts', warnings);
  return [];
}

export const isBrowserSupported = (): boolean =>
  canBuildScripts() && isRendererSupported() && getUnsupportedUserscriptWarnings().length === 0;
