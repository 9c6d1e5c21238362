import * as Blockly from 'blockly/core';
import {coreBlocks, type CoreBlock, type CoreCategory} from './core-blocks';
import {byName} from './fields/variable';
import {resolveTexts} from './messages';
import {blockXml} from './toolbox-xml';
import {LIST, SCALAR, mapOf, type Variable} from './variables';

const {createElement, textToDom} = Blockly.utils.xml;

/** The palette of variables and lists: what is there, then what can be done with it. */
export function dataCategory(workspace: Blockly.WorkspaceSvg): Element[] {
  return [...section(workspace, SCALAR, 'data', 'VARIABLE'), ...section(workspace, LIST, 'data-lists', 'LIST')];
}

function section(
  workspace: Blockly.WorkspaceSvg,
  type: string,
  category: CoreCategory,
  kind: 'VARIABLE' | 'LIST'
): Element[] {
  const button = createElement('button');
  button.setAttribute('text', Blockly.Msg[`NEW_${kind}`]);
  button.setAttribute('callbackKey', `MAKE_A_${kind}`);
  const variables = (mapOf(workspace).getVariablesOfType(type) as Variable[]).sort(byName);
  if (!variables.length) return [button];
  const [reporter, ...others] = coreBlocks.filter(block => block.category === category && block.palette);
  return [
    button,
    ...variables.map((variable, i) =>
      entry(reporter, kind, variable, i === variables.length - 1 ? 36 : undefined, variable.getId())
    ),
    ...others.map(block => entry(block, kind, variables[0]))
  ];
}

function entry(core: CoreBlock, field: string, variable: Variable, gap?: number, id?: string): Element {
  const block = textToDom(resolveTexts(blockXml(core)));
  block.removeAttribute('id');
  // The monitor of a variable has the variable's id.
  if (id) block.id = id;
  if (gap) block.setAttribute('gap', String(gap));
  const reference = createElement('field');
  reference.setAttribute('name', field);
  reference.setAttribute('variabletype', variable.type);
  reference.id = variable.getId();
  reference.textContent = variable.name;
  block.append(reference);
  return block;
}
