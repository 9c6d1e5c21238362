/*
 * Describes three blocks, a reporter, a boolean and a command, that take one text of JavaScript,
 * and points them at a function that throws. A helper builds the descriptions, so the blocks
 * differ in opcode, shape and default text alone.
 */
import {ArgumentType, BlockType} from './constants';

/** Script text as blocks. The compiler writes it into the compiled script; interpreted scripts cannot run it. */
export class PatchingExtension {
  getInfo() {
    return {
      id: 'patching',
      name: 'Patching',
      color1: '#9966ff',
      color2: '#855cd6',
      color3: '#774dcb',
      blocks: [
        describe('jsreporter', BlockType.REPORTER, 'js [ARG1]', ['1 * 3']),
        describe('jsboolean', BlockType.BOOLEAN, 'js [ARG1]', ['1 === 1']),
        describe('jscommand', BlockType.COMMAND, 'js [ARG1]', ['console.log("hello")'])
      ]
    };
  }

  unsupported(): never {
    throw new Error('Patching blocks require the compiler');
  }
}

/**
 * Defaults are numbered from 1 to match the placeholders: the first fills `[ARG1]`.
 */
function describe(opcode: string, blockType: string, text: string, defaults: readonly string[]) {
  return {
    opcode,
    blockType,
    text,
    func: 'unsupported',
    allowDropAnywhere: blockType === BlockType.REPORTER,
    arguments: Object.fromEntries(
      defaults.map((defaultValue, i) => [`ARG${i + 1}`, {type: ArgumentType.STRING, defaultValue}])
    )
  };
}
