import type {IntermediateScript} from '../intermediate';
import {VariablePool} from '../source-text';
import type {JSGenerator} from './js-generator';

export const factoryNameVariablePool = new VariablePool('factory');
export const functionNameVariablePool = new VariablePool('fun');
export const generatorNameVariablePool = new VariablePool('gen');

/** Names tell custom blocks apart in the page's profiler. */
export function getScriptName({yields, isProcedure, procedureCode}: IntermediateScript): string {
  const name = (yields ? generatorNameVariablePool : functionNameVariablePool).next();
  return isProcedure ? `${name}_${procedureCode.replace(/%\w/g, '').replace(/[^a-zA-Z0-9]/g, '_').slice(0, 20)}` : name;
}

/** The source of a function that gets a thread and answers the script's function for it. */
export function createScriptFactory({script, scriptName, _setupVariables, expressionTempVariables, source}: JSGenerator): string {
  const target = script.isGlobal ? 'thread.target.runtime.getTargetForStage()' : 'thread.target';
  const setup = Object.entries(_setupVariables).map(([expression, name]) => `const ${name} = ${expression};\n`).join('');
  const temporaries = expressionTempVariables.length ? `let ${expressionTempVariables.join(', ')};\n` : '';
  const parameters = script.arguments.map((_, i) => `p${i}`).join(',');
  return `(function ${factoryNameVariablePool.next()}(thread) {
const target = ${target}; const runtime = target.runtime; const stage = runtime.getTargetForStage();
${setup}return function${script.yields ? '*' : ''} ${scriptName}(${parameters}) {
${temporaries}${source}};
})`;
}
