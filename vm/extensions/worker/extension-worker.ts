import {Cast} from '../../../common/cast';
import {ArgumentType, BlockShape, BlockType, TargetType} from '../constants';
import type {Channel} from '../dispatch/shared-dispatch';
import {WorkerDispatch} from '../dispatch/worker-dispatch';
import {SettledList} from '../settled-list';
import {createTranslate} from '../translate';
import {createLegacyExtensions} from './legacy-extensions';
import {createNetwork} from './network';

// Runs inside the sandbox. The first message brings the channel to the page; all that follows goes through it.

declare const importScripts: (url: string) => void;
/** The worker's own name, by which the page tells it from the others. */
declare const name: string;

globalThis.addEventListener('message', event => start(event.ports[0]), {once: true});

function start(page: MessagePort): void {
  const dispatch = new WorkerDispatch(page as unknown as Channel);
  const registered = new SettledList<string>();
  /** The editor's. */
  let locale = 'en';

  const register = (extension: object): void => {
    const service = `sandboxed.${name}.${registered.items.length}`;
    dispatch.services[service] = extension;
    registered.add(service);
  };
  const ask =
    (question: string) =>
    (...args: unknown[]): Promise<any> =>
      dispatch.call('capabilities', question, ...args);
  const questions = [
    'canFetch',
    'canOpenWindow',
    'openWindow',
    'canRedirect',
    'redirect',
    'canRecordAudio',
    'canRecordVideo',
    'canReadClipboard',
    'canNotify',
    'canGeolocate',
    'canEmbed',
    'canDownload',
    'download'
  ];

  const network = createNetwork(dispatch);
  const Scratch = {
    ArgumentType,
    BlockType,
    BlockShape,
    TargetType,
    Cast,
    ...Object.fromEntries(questions.map(question => [question, ask(question)])),
    fetch: network.fetch,
    translate: createTranslate(() => locale),
    extensions: {unsandboxed: false, register}
  };
  Object.assign(globalThis, {...network, Scratch, ScratchExtensions: createLegacyExtensions(register)});

  /** Runs the script. Answers the names of the services that it registered; null when it cannot be had. */
  const load = async (url: string, text: string | null): Promise<string[] | null> => {
    try {
      importScripts(text === null ? url : URL.createObjectURL(new Blob([text, `\n//# sourceURL=${url}`])));
    } catch (error) {
      if ((error as Error).name !== 'NetworkError') throw error;
      return null;
    }
    registered.settle();
    return registered.complete;
  };
  const setLocale = (now: string): void => {
    locale = now;
  };
  dispatch.services[`sandbox.${name}`] = {load, setLocale};
}
