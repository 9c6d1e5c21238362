import type {CodeBlock} from '../../../platform/block-editor';
import type {BlocksWorkspace} from './blocks-workspace';

/**
 * Renaming a sprite, costume or sound changes the project's blocks. The answer, called whenever targets may have
 * changed and when another one is shown, puts the new names into the blocks that are shown.
 */
export function nameFollower(area: BlocksWorkspace): () => void {
  const {
    vm: {runtime}
  } = area;
  let known: string[] = [];
  let owner = '';
  return () => {
    const target = area.vm.editingTarget;
    if (!target || target.id !== area.shownTarget) return;
    const names = [
      // Clones come and go with every step.
      ...runtime.targets.flatMap(one => (one.isOriginal ? `sprite ${one.getName()}` : [])),
      ...[target, runtime.getTargetForStage()].flatMap((one, i) => [
        ...(one?.getCostumes() ?? []).map(({name}) => `costume ${i} ${name}`),
        ...(one?.getSounds() ?? []).map(({name}) => `sound ${i} ${name}`)
      ])
    ];
    if (owner !== target.id) {
      // Its blocks and the palette are being made with these names.
      known = names;
      owner = target.id;
      return;
    }
    if (names.length === known.length && names.every((name, i) => name === known[i])) return;
    showNames(area);
    // The palette offers the newest costume and sound, and nothing that is gone.
    const [before, now] = [new Set(known), new Set(names)];
    const isOutdated =
      known.some(name => !now.has(name)) || names.some(name => !before.has(name) && !name.startsWith('sprite '));
    if (isOutdated) area.palette.renewMenusSoon();
    known = names;
  };
}

/** Gives the blocks that are shown the names that the project has. */
export function showNames(area: BlocksWorkspace): void {
  const {
    library: {Events, renderManagement},
    workspace,
    vm
  } = area;
  const {blocks} = vm.editingTarget!;
  const draw = (): void => renderManagement.triggerQueuedRenders(workspace as never);
  // What the user has just chosen must not be taken for an old name.
  draw();
  area.flush();
  const nameOf = (id: string, field: string): string | null => {
    const value = blocks.getBlock(id)?.fields[field]?.value;
    return typeof value === 'string' ? value : null;
  };
  Events.disable();
  try {
    // Menus before the blocks that hold them: another sprite in an "of" block would change the property beside it.
    for (const block of (workspace.getAllBlocks(false) as CodeBlock[]).toReversed()) {
      for (const field of block.getFields()) {
        const name = field.referencesVariables() || !field.name ? null : nameOf(block.id, field.name);
        if (name !== null && name !== field.getValue()) field.setValue(name);
      }
      for (const {connection} of block.inputList) renameCovered(connection, nameOf);
    }
    // Later, a block that has become wider would push its neighbours aside, as a step of undo.
    draw();
  } finally {
    Events.enable();
  }
}

/** A menu that a reporter covers comes back from the XML that is kept of it. */
function renameCovered(
  connection: {getShadowDom(): Element | null} | null,
  nameOf: (id: string, field: string) => string | null
): void {
  const shadow = connection?.getShadowDom();
  for (const field of shadow?.querySelectorAll('field') ?? []) {
    const name = nameOf(field.parentElement?.id ?? '', field.getAttribute('name') ?? '');
    if (name === null || name === field.textContent || field.id) continue;
    field.textContent = name;
    Object.assign(connection!, {shadowState: null});
  }
}
