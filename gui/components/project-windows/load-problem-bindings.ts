/*
 * Turns load failures into something to show. Two functions make text from an error, one a full
 * report and one a short guess; the hook wraps the VM's loadProjectExtensions while its component
 * is mounted and warns when extensions failed.
 */
import {useEffect} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import type {VM} from '../../lib/vm';
import {useVm} from '../../reducers/app-state';
import {NotificationSystem} from '../../../ui/notices/notification-system';

const missingExtensions: MessageDescriptor = {
  id: 'zp.loadProblems.missingExtensions',
  defaultMessage: 'These extensions of the project could not be loaded: {names}. Their blocks are kept, but do ' +
    'nothing.'
};

/** The whole report, for copying. */
export function describeError(error: unknown): string {
  // Object() allows for thrown null, undefined and plain strings: reading a stack off them gives
  // undefined instead of an exception.
  const {stack} = Object(error) as Partial<Error>;
  const text = stack ? `${error}\n\nStack:\n${stack}` : String(error);
  return `${text}\n\n---\n\nURL: ${location.href}\nUser-Agent: ${navigator.userAgent}`;
}

/** What is likely to have happened, by words in the error. */
export function explainError(error: unknown): 'damaged file' | 'invalid project' | null {
  const text = String(error);
  if (/Corrupted zip|uncompressed data size mismatch/.test(text)) return 'damaged file';
  return text.includes('validationError') ? 'invalid project' : null;
}

/** A project opens without the extensions that it cannot have; the user has to know. */
export function useExtensionProblems(): void {
  const vm = useVm();
  const {formatMessage} = useIntl();
  useEffect(() => followExtensionProblems(vm, names =>
    NotificationSystem.warning(formatMessage(missingExtensions, {names}), 0)), [vm, formatMessage]);
}

function followExtensionProblems({extensionManager}: VM, tell: (names: string) => void): () => void {
  const load = extensionManager.loadProjectExtensions;
  extensionManager.loadProjectExtensions = async (...args) => {
    // Called on the manager so that its `this` stays right; the list goes back to the caller
    // unchanged.
    const failed = await load.apply(extensionManager, args);
    if (failed.length) tell(failed.map(({id}) => id).join(', '));
    return failed;
  };
  // React runs this before the effect runs again, so wrappers don't pile up and report one failure
  // twice.
  return () => {
    extensionManager.loadProjectExtensions = load;
  };
}
