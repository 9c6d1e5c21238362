/*
 * Describes a button and two blocks, of which the reporter answers with the name of the stage and
 * the command does nothing but show a picture within its text.
 */
import type {Runtime} from '../../engine/runtime';
import {ArgumentType, BlockType} from '../constants';
import {icon} from './description';

/** Shows what an extension can add. */
export class CoreExampleExtension {
  constructor(private readonly runtime: Runtime) {}

  getInfo() {
    return {
      id: 'coreExample',
      name: 'CoreEx',
      blocks: [
        {func: 'MAKE_A_VARIABLE', blockType: BlockType.BUTTON, text: 'make a variable (CoreEx)'},
        {opcode: 'exampleOpcode', blockType: BlockType.REPORTER, text: 'example block'},
        {
          opcode: 'exampleWithInlineImage',
          blockType: BlockType.COMMAND,
          text: 'block with image [CLOCKWISE] inline',
          arguments: {
            CLOCKWISE: {
              type: ArgumentType.IMAGE,
              dataURI: icon('<path d="M20 8a12 12 0 1 0 12 12h-4a8 8 0 1 1-8-8v5l8-7-8-7Z"/>')
            }
          }
        }
      ]
    };
  }

  exampleOpcode(): string {
    // The block can be asked before a project has a stage, and then answers with a fixed text
    // instead of failing.
    return this.runtime.getTargetForStage()?.getName() ?? 'no stage yet';
  }

  exampleWithInlineImage(): void {}
}
