import {useEffect} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {errorText} from '../../../common/error-text';
import {PermissionDenied, type FailedExtension} from '../../../vm/extensions/extension-manager';
import {isSnapshot} from '../../../vm/operations/files';
import type {VM} from '../../../vm/virtual-machine';
import {procedureText} from '../../base/workspace/block-labels';
import {useVm} from '../../base/reducers/app-state';
import {NotificationSystem} from '../../../ui/notices/notification-system';

const missingExtensions: MessageDescriptor = {
  id: 'zp.loadProblems.missingExtensions',
  defaultMessage:
    'These extensions of the project could not be loaded: {names}. Their blocks are kept, but do ' + 'nothing.'
};
const refusedExtensions: MessageDescriptor = {
  id: 'zp.loadProblems.refusedExtensions',
  defaultMessage:
    'These extensions of the project are not allowed to run: {names}. Their blocks are kept, but do ' + 'nothing.'
};
const missingFiles: MessageDescriptor = {
  id: 'zp.loadProblems.missingFiles',
  defaultMessage: 'The files of these costumes and sounds are missing or damaged: {names}. Others stand in for them.'
};
const damagedFile: MessageDescriptor = {
  id: 'zp.loadProblems.damagedFile',
  defaultMessage:
    'The file is damaged, and what could be read of it is open. What stood at its end may be missing, such as earlier ' +
    'versions. Save the project as a new file: the damaged one stays as it is.'
};
const missingBlocks: MessageDescriptor = {
  id: 'zp.loadProblems.missingBlocks',
  defaultMessage: '“{sprite}” calls custom blocks that this project does not have, so they do nothing: {names}'
};
const MOST_NAMES = 10;

/** In milliseconds, for somebody who is learning to read and has to notice the text first. */
const readingTime = (text: string): number => 5000 + 80 * text.length;

/** The whole report, for copying. */
export function describeError(error: unknown): string {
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
  useEffect(
    () =>
      followExtensionProblems(vm, failed => {
        const names = (isRefused: boolean): string =>
          failed
            .filter(each => each.error instanceof PermissionDenied === isRefused)
            .map(({id, error}) => (isRefused ? id : `${id} (${errorText(error)})`))
            .join(', ');
        const texts = [
          [missingExtensions, names(false)],
          [refusedExtensions, names(true)]
        ] as const;
        return texts
          .filter(([, listed]) => listed)
          .map(([message, listed]) => {
            const text = formatMessage(message, {names: listed});
            return NotificationSystem.warning(text, readingTime(text));
          });
      }),
    [vm, formatMessage]
  );
}

/** A stand-in looks like any other costume, so that the user has to be told what the project lacks. */
export function useMissingFiles(): void {
  const vm = useVm();
  const {formatMessage} = useIntl();
  useEffect(() => {
    let shown = '';
    const tell = (): void => {
      if (shown) NotificationSystem.dismiss(shown);
      const names = vm.runtime.targets.flatMap(target =>
        [...target.getCostumes(), ...target.getSounds()]
          .filter(({broken}) => broken)
          .map(({name}) => `${target.getName()} / ${name}`)
      );
      const listed = [...names.slice(0, MOST_NAMES), ...(names.length > MOST_NAMES ? ['…'] : [])].join(', ');
      const texts = [
        vm.lastLoad.isRecovered && formatMessage(damagedFile),
        listed && formatMessage(missingFiles, {names: listed})
      ].filter(Boolean);
      shown = texts.length ? NotificationSystem.warning(texts.join(' '), 0) : '';
    };
    vm.on('PROJECT_LOADED', tell);
    return () => void vm.off('PROJECT_LOADED', tell);
  }, [vm, formatMessage]);
}

/** Blocks that all sprites of a project share stand on its stage, and stay there when one of the sprites goes elsewhere. */
export function useMissingBlocks(): void {
  const vm = useVm();
  const {formatMessage} = useIntl();
  useEffect(
    () =>
      vm.points.addSprite.after((target, input, shared) => {
        // One that was deleted here comes back as it was.
        if (shared || isSnapshot(input, vm.runtime)) return;
        const {blocks, runtime} = target;
        const codes = Object.values(blocks._blocks)
          .filter(({opcode}) => opcode === 'procedures_call')
          .map(({mutation}) => String(mutation?.proccode))
          .filter(code => !blocks.getProcedureDefinitionResolved(code) && !runtime.getAddonBlock(code));
        if (!codes.length) return;
        const names = [...new Set(codes)].map(procedureText).join(', ');
        const text = formatMessage(missingBlocks, {sprite: target.getName(), names});
        NotificationSystem.warning(text, readingTime(text));
      }),
    [vm, formatMessage]
  );
}

/** `tell` answers the notices that it has shown. They go with their project. */
function followExtensionProblems({points}: VM, tell: (failed: FailedExtension[]) => string[]): () => void {
  let shown: string[] = [];
  return points.loadExtensions.after((failed, _extensions, content) => {
    if (content.endsWith('project')) for (const id of shown.splice(0)) NotificationSystem.dismiss(id);
    if (failed.length) shown = [...shown, ...tell(failed)];
  });
}
