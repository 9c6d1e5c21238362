import type {CodeBlock} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {vm, getBlockly} = addon.tab.traps;
  const {points, Procedures} = await getBlockly();
  // The last one added is asked first, so this goes before what else such a click does.
  addon.self.whileOn(() =>
    points.blockClick.instead((goOn, clicked, event) => {
      let call: CodeBlock | null = event && (event.button === 1 || event.shiftKey) ? clicked : null;
      // What is pressed may be an input of the call.
      while (call?.isShadow()) call = call.getParent();
      if (call?.type !== 'procedures_call') return goOn(clicked, event);
      const definition = findDefinition(call);
      const code = call.getProcCode!();
      if (definition) definition.workspace.centerOnBlock(definition.id);
      else if (vm.runtime.getTargetForStage()?.blocks.getProcedureDefinition(code))
        Procedures.showGlobalProcedure(code);
      else goOn(clicked, event);
    })
  );
};

/** Definitions far from the view may not be drawn yet. */
function findDefinition(call: CodeBlock): CodeBlock | null {
  const workspace = call.workspace.targetWorkspace ?? call.workspace;
  workspace.materializeAllScripts();
  const prototypes = workspace.getBlocksByType('procedures_prototype', false) as CodeBlock[];
  return prototypes.find(block => block.getProcCode?.() === call.getProcCode?.())?.getRootBlock() ?? null;
}

export const resources = {'userscript.js': run};
