/*
 * Turns the three settings into one set of block types that the block library draws as squares.
 */
import type {Userscript} from '../../api';

/** The blocks that stand in inputs, by setting. */
const types = {
  text: ['text', 'argument_editor_string_number'],
  number: ['math_number', 'math_integer', 'math_whole_number', 'math_positive_number', 'math_angle', 'note'],
  color: ['colour_picker']
};

const run: Userscript = async ({addon}) => {
  const {getBlockly, getWorkspace} = addon.tab.traps;
  const library = await getBlockly();
  const draw = (squares: string[]): void => library.changeShape(getWorkspace(), {squares: new Set(squares)});
  // With text and color on, the set holds `text`, `argument_editor_string_number` and
  // `colour_picker`.
  addon.settings.follow(() =>
    draw(Object.entries(types).flatMap(([setting, blocks]) => (addon.settings.get(setting) ? blocks : [])))
  );
  // The empty set takes the squares away when the addon ends.
  addon.self.whileOn(() => () => draw([]));
};

export const resources = {'userscript.js': run};
