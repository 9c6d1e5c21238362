/*
 * Turns a record of a target, an editor tab and an asset index into one line of text. The target
 * is looked up in the VM first, since its kind and name decide the wording; then the tab picks the
 * list that the index points into. Each message goes through the given formatter, which falls back
 * to the English default texts.
 */
import type {MessageDescriptor} from 'react-intl';
import type {VM} from '../../../../vm/virtual-machine';
import {fillText} from '../../../../ui/locales/page-text';
import type {Activity} from '../../../base/rooms/collaboration';

const messages = {
  code: {id: 'gui.collaboration.editingCode', defaultMessage: 'Editing code in {where}'},
  costume: {id: 'gui.collaboration.editingCostume', defaultMessage: 'Editing costume "{assetName}" in {where}'},
  costumes: {id: 'gui.collaboration.editingCostumes', defaultMessage: 'Editing costumes in {where}'},
  backdrop: {id: 'gui.collaboration.editingBackdrop', defaultMessage: 'Editing backdrop "{assetName}" in {where}'},
  backdrops: {id: 'gui.collaboration.editingBackdrops', defaultMessage: 'Editing backdrops in {where}'},
  sound: {id: 'gui.collaboration.editingSound', defaultMessage: 'Editing sound "{assetName}" in {where}'},
  sounds: {id: 'gui.collaboration.editingSounds', defaultMessage: 'Editing sounds in {where}'},
  stage: {id: 'gui.collaboration.theStage', defaultMessage: 'the Stage'}
} as const satisfies Record<string, MessageDescriptor>;

type Format = (message: MessageDescriptor, values?: Record<string, string>) => string;
const inEnglish: Format = ({defaultMessage}, values) => fillText(String(defaultMessage), values);

/** What somebody does, in a sentence. Null when nothing is known, or when the sprite is gone. */
export function describeCollaboratorActivity(
  vm: VM | null,
  activity: (Partial<Activity> & Pick<Activity, 'targetId'>) | null | undefined,
  format: Format = inEnglish
): string | null {
  // Without an id the VM is not asked. A missing VM and an id it does not know both end in the
  // null below.
  const target = activity?.targetId ? vm?.runtime.getTargetById(activity.targetId) : null;
  if (!target || !activity) return null;
  const {tab, assetIndex} = activity;
  const where = target.isStage ? format(messages.stage) : target.getName();
  // Tab 1 stands for costumes and 2 for sounds; 0, a missing tab or another number counts as code.
  if (tab !== 1 && tab !== 2) return format(messages.code, {where});
  const items = tab === 1 ? target.getCostumes() : target.getSounds();
  // An index past the end, such as 3 in a list of two, finds nothing, and the sentence then names
  // no asset.
  const item = assetIndex === undefined ? undefined : items[assetIndex];
  const kind = tab === 2 ? 'sound' : target.isStage ? 'backdrop' : 'costume';
  // The plural key is built from the kind, so each kind in `messages` needs a twin with an added
  // "s".
  return item ? format(messages[kind], {assetName: item.name, where}) : format(messages[`${kind}s`], {where});
}
