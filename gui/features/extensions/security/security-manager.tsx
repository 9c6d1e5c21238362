import {useLayoutEffect, useSyncExternalStore} from 'react';
import {lazyComponent} from '../../../../ui/controls/lazy-component';
import {tellNotLoaded} from '../../../base/dialogs/not-loaded';
import type {EditorProps} from '../../../base/editor-props';
import {useVm} from '../../../base/reducers/app-state';
import {installPolicy, trustProject} from './policy';
import {PromptQueue} from './prompt-queue';

const SecurityModal = lazyComponent(() => import('./security-modal'));
/** The page has one, so that a question outlives the components that show it. */
const prompts = new PromptQueue();

/** Decides what extensions may do, and shows the questions about it. */
export function SecurityManager({securityManager}: Pick<EditorProps, 'securityManager'>) {
  const vm = useVm();
  const prompt = useSyncExternalStore(prompts.subscribe, () => prompts.prompt);
  useLayoutEffect(() => installPolicy(vm, prompts, securityManager), [vm, securityManager]);
  if (!prompt) return null;
  const {number, ...shown} = prompt;
  const allowAll = (): void => {
    trustProject(vm);
    shown.answer(true);
  };
  const refuse = (error: unknown): void => {
    tellNotLoaded(error);
    shown.answer(false);
  };
  return <SecurityModal key={number} {...shown} onLoadAll={allowAll} onNotLoaded={refuse} />;
}
