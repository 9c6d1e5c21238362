import {block} from '../../../testing/small-project';

const MARK = '\u200b\u200b';

/** A debugger block as project files hold it; its value is the input "arg0". */
export function debuggerBlock(
  word: 'breakpoint' | 'log' | 'warn' | 'error',
  parent: string,
  next: string | null,
  inputs = {}
) {
  const hasValue = word !== 'breakpoint';
  return {
    ...block('procedures_call', parent, next, inputs),
    mutation: {
      tagName: 'mutation',
      children: [],
      proccode: `${MARK}${word}${MARK}${hasValue ? ' %s' : ''}`,
      warp: 'false',
      argumentids: hasValue ? '["arg0"]' : '[]',
      argumentnames: hasValue ? '["value"]' : '[]',
      argumentdefaults: hasValue ? '[""]' : '[]'
    }
  };
}
