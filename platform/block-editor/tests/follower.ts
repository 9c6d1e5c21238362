/*
 * Mirrors script edits from a first workspace into a block model and a second workspace, then
 * compares all three. Listeners set up at construction queue the first workspace's edits as JSON
 * text. Each comparison drains that queue, replays it on the model, has the second workspace
 * follow the same edits, and checks the results against each other.
 */
import {changesScripts, isScriptEdit, readEventRecord, writeEventRecord, type CodeWorkspace, type ScriptEdit} from '..';
import {compare, library, makeModel, scriptsOf, scriptsShown, settle, workspace, type Model} from './page';

/** A second copy of the blocks with a workspace of its own, which learns of each edit as another computer would. */
export class Follower {
  #told: string[] = [];
  /**
   * Keeps the first script edit the follower's own workspace reports. It is not cleared, so later
   * comparisons report it too.
   */
  #echo = '';

  private constructor(
    first: CodeWorkspace,
    readonly workspace: CodeWorkspace,
    readonly model: Model,
    readonly replay: (vm: object, edit: ScriptEdit, targetId: string) => void
  ) {
    first.addChangeListener(event => {
      if (isScriptEdit(event) && changesScripts(event)) this.#told.push(JSON.stringify(writeEventRecord(event)));
    });
    // Else the edit would go round for ever.
    workspace.addChangeListener(event => {
      if (isScriptEdit(event) && changesScripts(event)) this.#echo ||= JSON.stringify(writeEventRecord(event));
    });
  }

  static async open(rtl: boolean): Promise<Follower> {
    const area = document.body.appendChild(document.createElement('div'));
    area.style.cssText = 'position:absolute;left:0;top:0;width:900px;height:700px;z-index:-1';
    const blocks = library.Blocks as any;
    const {defaultToolbox} = blocks;
    // Cleared just for the inject call, which passes no toolbox, then put back for later
    // workspaces.
    blocks.defaultToolbox = null;
    const own = library.inject(area, {
      media: '/static/blocks-media/default/',
      comments: true,
      sounds: false,
      rtl,
      move: {scrollbars: true}
    });
    blocks.defaultToolbox = defaultToolbox;
    // Held in a variable, so the import is resolved at run time, not by the type checker.
    const path = '/vm/operations/replay.ts';
    const {replayScripts} = await import(/* @vite-ignore */ path);
    return new Follower(workspace, own, await makeModel(), replayScripts);
  }

  /** Where it differs from its blocks, or these from the first workspace's. */
  async difference(): Promise<string> {
    await settle();
    const {target, blocks, runtime} = this.model;
    // Taking everything out of the queue ensures no edit is replayed twice.
    const edits = this.#told.splice(0).map(text => readEventRecord(JSON.parse(text)));
    for (const edit of edits) this.replay({runtime}, edit, target.id);
    // Variables are matched by id before the blocks follow. With events off, these renames and
    // creations reach no listener.
    library.Events.disable();
    for (const {id, name, type} of Object.values<any>(target.variables)) {
      if (this.workspace.getVariableById(id)) this.workspace.renameVariableById(id, name);
      else this.workspace.createVariable(name, type, id);
    }
    library.Events.enable();
    const records = {blocks: blocks._blocks, scripts: blocks._scripts, comments: target.comments};
    library.Xml.followEdits(this.workspace, records, edits);
    const kept = scriptsOf(library.Xml.textToDom(`<xml>${blocks.toXML(target.comments)}</xml>`));
    const shown = scriptsShown(true, this.workspace);
    // Edits that arrived meanwhile make this comparison stale, so it starts again with them.
    await settle();
    // Scripts push each other aside a moment later.
    if (this.#told.length) return this.difference();
    // The first failure wins: an echo, then workspace against model, then model against the first
    // workspace.
    const wrong =
      (this.#echo && `reported itself: ${this.#echo}`) || compare(shown, kept) || compare(kept, scriptsShown());
    return (
      wrong &&
      `after ${edits
        .map(edit => JSON.stringify(edit))
        .join('\n')
        .slice(0, 3000)}\n${wrong}`
    );
  }
}
