import type {IntermediateScript} from './intermediate';

/** What the comment at a script's first block tells the compiler, in its first line that begins with the word "zp". */
export function readCompileDirective(comment: string | undefined, script: IntermediateScript): void {
  const line = comment?.split('\n').find(text => /^zp(?!\w)/.test(text));
  for (const word of line?.split(' ') ?? []) {
    if (word === 'nocompile') throw new Error('Script explicitly disables compilation');
    if (word === 'stuck') script.warpTimer = true;
  }
}
