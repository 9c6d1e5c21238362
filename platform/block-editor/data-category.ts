/*
 * Turns the variables and lists of a workspace into the XML elements that fill their palette. Each
 * of the two kinds passes through the same steps: a button, one reporter for each listed variable,
 * then the other blocks of the category once each. Every block is made from its core definition
 * and given a field that refers to an existing variable. The result is a snapshot of the
 * workspace, so it has to be built again after variables are added, renamed or deleted.
 */
import * as Blockly from 'blockly/core';
import {coreBlocks, type CoreBlock, type CoreCategory} from './core-blocks';
import {byName} from './fields/variable';
import {resolveTexts} from './messages';
import {blockXml} from './toolbox-xml';
import {LIST, SCALAR, mapOf, type Variable} from './variables';

const {createElement, textToDom} = Blockly.utils.xml;

/** The palette is made whole: with thousands of reporters nobody could wait for it, or find one. */
const MOST_LISTED = 300;

/** The palette of variables and lists: what is there, then what can be done with it. */
export function dataCategory(workspace: Blockly.WorkspaceSvg): Element[] {
  return [...section(workspace, SCALAR, 'data', 'VARIABLE'), ...section(workspace, LIST, 'data-lists', 'LIST')];
}

/**
 * The three keys must fit together. The type selects the variables, the category selects the block
 * definitions, and the kind completes the message key, the button's callback key and the name of
 * the field: LIST gives NEW_LIST, MAKE_A_LIST and a field named LIST.
 */
function section(
  workspace: Blockly.WorkspaceSvg,
  type: string,
  category: CoreCategory,
  kind: 'VARIABLE' | 'LIST'
): Element[] {
  const button = createElement('button');
  button.setAttribute('text', Blockly.Msg[`NEW_${kind}`]);
  button.setAttribute('callbackKey', `MAKE_A_${kind}`);
  // Sorting comes before the cut, so a long list keeps its first names in order, and the first
  // variable is also the one the other blocks refer to.
  const variables = (mapOf(workspace).getVariablesOfType(type) as Variable[]).sort(byName);
  // Without a variable there is nothing for a block to refer to, and the code below reads the
  // first one unconditionally. Only the button remains.
  if (!variables.length) return [button];
  const listed = variables.slice(0, MOST_LISTED);
  // Exactly 300 variables are shown whole; with 301 the list is cut and the label counts 1 more.
  const isCut = listed.length < variables.length;
  // The order of the core blocks matters here: the first palette block of the category is the one
  // repeated for each variable. Another block placed before it would be repeated instead.
  const [reporter, ...others] = coreBlocks.filter(block => block.category === category && block.palette);
  // The wide gap of 36 closes the list of reporters, whatever ends it. With 3 variables the third
  // reporter carries it; with 305 no reporter does, and the label for the remaining 5 has it
  // instead. The other blocks get no id, since they stand for no single variable.
  return [
    button,
    ...listed.map((variable, i) =>
      entry(reporter, kind, variable, i === listed.length - 1 && !isCut ? 36 : undefined, variable.getId())
    ),
    ...(isCut ? [moreLabel(variables.length - listed.length)] : []),
    ...others.map(block => entry(block, kind, variables[0]))
  ];
}

function moreLabel(count: number): Element {
  const label = createElement('label');
  // The count goes in as text in place of the first %1 of the translated message.
  label.setAttribute('text', Blockly.Msg.MORE_IN_MENUS.replace('%1', String(count)));
  label.setAttribute('gap', '36');
  return label;
}

function entry(core: CoreBlock, field: string, variable: Variable, gap?: number, id?: string): Element {
  // The XML is parsed anew for each entry, so every call changes an element of its own, even when
  // the same definition is used hundreds of times.
  const block = textToDom(resolveTexts(blockXml(core)));
  // An id that came with the definition would be shared by all entries made from it.
  block.removeAttribute('id');
  // The monitor of a variable has the variable's id.
  if (id) block.id = id;
  // Without a gap the attribute is left alone, so one that the definition brings stays in force.
  if (gap) block.setAttribute('gap', String(gap));
  // The field names its variable by id, type and name. The name is set as text content, so
  // characters such as < or & in it cannot break the XML.
  const reference = createElement('field');
  reference.setAttribute('name', field);
  reference.setAttribute('variabletype', variable.type);
  reference.id = variable.getId();
  reference.textContent = variable.name;
  block.append(reference);
  return block;
}
