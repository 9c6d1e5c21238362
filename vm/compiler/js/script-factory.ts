import type {IntermediateScript} from '../intermediate';
import {VariablePool} from '../source-text';
import type {JSGenerator} from './js-generator';

/** Shared by all scripts of the page. */
export const namePools = {
  factoryNameVariablePool: new VariablePool('factory'),
  functionNameVariablePool: new VariablePool('fun'),
  generatorNameVariablePool: new VariablePool('gen')
};

/** Names tell custom blocks apart in the page's profiler. */
export function getScriptName({yields, isProcedure, procedureCode}: IntermediateScript): string {
  const name = (yields ? namePools.generatorNameVariablePool : namePools.functionNameVariablePool).next();
  if (!isProcedure) return name;
  return `${name}_${procedureCode
    .replace(/%\w/g, '')
    .replace(/[^a-zA-Z0-9]/g, '_')
    .slice(0, 20)}`;
}

/** The source of a function that gets a thread and answers the script's function for it. */
export function createScriptFactory(js: JSGenerator): string {
  const {script} = js;
  const target = script.isGlobal ? 'thread.target.runtime.getTargetForStage()' : 'thread.target';
  const setup = Object.entries(js._setupVariables).map(([expression, name]) => `const ${name} = ${expression};\n`);
  const temporaries = js.expressionTempVariables.length ? `let ${js.expressionTempVariables.join(', ')};\n` : '';
  const parameters = script.arguments.map((_, i) => `p${i}`).join(',');
  const body = `(${parameters}) {\n${temporaries}${js.source}}`;
  // Within the text, the name stands for the whole call.
  const result = js.handsOver
    ? `const ${js.scriptName} = runLastCalls(function* ${js.scriptName}_body${body});\nreturn ${js.scriptName}`
    : `return function${script.yields ? '*' : ''} ${js.scriptName}${body}`;
  return `(function ${namePools.factoryNameVariablePool.next()}(thread) {
const target = ${target}; const runtime = target.runtime; const stage = runtime.getTargetForStage();
${setup.join('')}${result};
})`;
}
