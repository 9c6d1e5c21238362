/*
 * Shows one block of the code area in a window, with pages for its identity, connections, inputs,
 * script, threads and JSON, and one for the whole project. `openInspector` creates the window or
 * hands a new block to the open one; `Inspector` then looks the block up by id at each render,
 * which a timer repeats. Edits from the JSON pages take two paths: `changeBlock` rebuilds a single
 * block in the workspace, and `openProject` loads the whole text again.
 */
import {Activity, Braces, FileJson, Fingerprint, Link, ListTree, TextCursorInput, type LucideIcon} from 'lucide-react';
import {useEffect, useRef, useState, useSyncExternalStore} from 'react';
import {createRoot} from 'react-dom/client';
import type {Store} from 'redux';
import {isRecord} from '../../../../../common/empty-record';
import type {CodeBlock, ScratchBlocks} from '../../../../../platform/block-editor';
import type {BlockRecord} from '../../../../../project/records';
import {Sidebar, SidebarItem} from '../../../../../ui/windows/modal-sidebar';
import {WindowManager} from '../../../../../ui/windows/window-manager';
import type {VM} from '../../../../../vm/virtual-machine';
import {readLabels} from '../../../../base/workspace/block-labels';
import {inOneStep, replaceBlock} from '../../../../base/workspace/replace-block';
import {showProjectError} from '../../../../opening-and-saving/load-project';
import type {AppState} from '../../../../base/reducers/app-state';
import {JsonEditor} from './json-editor';
import styles from './inspector.module.css';
import {openProject} from './open-project';

/**
 * What the inspector needs from the page. The values of the call that creates the window serve
 * until it closes.
 */
export interface Inspected {
  vm: VM;
  library: ScratchBlocks;
  store: Store<AppState>;
  msg: (key: string, values?: Record<string, unknown>) => string;
}

const ID = 'vn-dev-inspector';
/**
 * Renders another block into the open window; null while there is none.
 */
let show: ((block: string) => void) | null = null;

/** One window for the page: another block takes the place of the shown one. */
export function openInspector(given: Inspected, block: string): void {
  if (show) {
    show(block);
    WindowManager.getWindow(ID)?.show().bringToFront();
    return;
  }
  const container = document.createElement('div');
  container.className = styles.window;
  const root = createRoot(container);
  // The key makes React mount a new Inspector for another id. Without it the block shown before
  // would stay, as `useState(start)` reads `start` at mounting alone.
  show = id => root.render(<Inspector {...given} start={id} key={id} />);
  show(block);
  WindowManager.createWindow({
    id: ID,
    title: given.msg('title'),
    width: 680,
    height: 460,
    minWidth: 420,
    minHeight: 300,
    // Clearing `show` lets the next call build a new window; unmounting ends the timer and the
    // listeners.
    onClose() {
      show = null;
      root.unmount();
    }
  })
    .setContent(container)
    .center()
    .show();
}

type Page = 'identity' | 'connections' | 'inputs' | 'script' | 'threads' | 'block' | 'project';
const pages: Array<[Page, LucideIcon]> = [
  ['identity', Fingerprint],
  ['connections', Link],
  ['inputs', TextCursorInput],
  ['script', ListTree],
  ['threads', Activity],
  ['block', Braces],
  ['project', FileJson]
];

function Inspector({start, ...given}: Inspected & {start: string}) {
  const {vm, library, store, msg} = given;
  const [page, setPage] = useState<Page>('identity');
  const [id, setId] = useState(start);
  // The count itself is never read; setting it forces the render that reads the workspace afresh.
  const [, renew] = useState(0);
  useEffect(() => {
    // Scripts change and run while the window is open.
    const timer = setInterval(() => renew(count => count + 1), 500);
    return () => clearInterval(timer);
  }, []);
  /** Written when its page is opened, not while somebody works on it. */
  const [project, setProject] = useState('');
  // A ref, as nothing on screen depends on it: it is looked at when the project text is applied.
  const isOutdated = useRef(false);
  const readProject = (): void => {
    setProject(projectText(vm));
    isOutdated.current = false;
  };
  // Both a load and a change make the text on the project page stale, until `readProject` runs
  // again.
  useEffect(() => {
    const note = () => (isOutdated.current = true);
    const ends = [vm.listen('PROJECT_LOADED', note), vm.listen('PROJECT_CHANGED', note)];
    return () => ends.forEach(end => end());
  }, [vm]);
  const isDark = useSyncExternalStore(store.subscribe, () => store.getState().scratchGui.theme.theme.isDark());
  // Looked up anew at each render, because the block can be deleted or another sprite chosen
  // meanwhile; the pages then say that it is gone.
  const block = library.getMainWorkspace()?.getBlockById(id) as CodeBlock | null;
  const record = vm.editingTarget?.blocks.getBlock(id);
  const labels = readLabels(vm, library);
  const name = ({type}: CodeBlock): string => labels.of(type);
  const button = (one: CodeBlock) => (
    <button
      key={one.id}
      type="button"
      aria-current={one.id === id || undefined}
      style={{background: one.getColour()}}
      title={one.type}
      onClick={() => setId(one.id)}
    >
      {name(one)}
    </button>
  );
  // The blocks around this one, outermost first and itself last: a move in a repeat in a forever
  // gives forever, repeat, move.
  const outer: CodeBlock[] = [];
  for (let one = block; one; one = one.getSurroundParent()) outer.unshift(one);
  const inputs = Object.values(record?.inputs ?? {});

  // The project page is handled first, since it works without a block.
  const content = () => {
    if (page === 'project') {
      return (
        <JsonEditor
          key={project}
          text={project}
          isDark={isDark}
          msg={msg}
          onApply={value => {
            // Putting an old text in place would take back what was done since, or write one project into another's file.
            if (isOutdated.current) return msg('outdated');
            // The text is read again after loading, which also clears the mark that the load has
            // set.
            void openProject(store, value).then(readProject, error => showProjectError(store.dispatch, error));
          }}
        />
      );
    }
    if (!block || !record) return <p className={styles.note}>{msg('gone')}</p>;
    const linked = (other: CodeBlock | null) => (other ? `${name(other)} (${other.id})` : msg('none'));
    switch (page) {
      case 'identity': {
        const {x, y} = block.getRelativeToSurfaceXY();
        const rows = {
          opcode: record.opcode,
          id,
          category: block.getCategory() ?? msg('none'),
          sprite: vm.editingTarget!.getName(),
          place: `${Math.round(x)}, ${Math.round(y)}`,
          comment: block.comment?.getText() || msg('none')
        };
        return <Facts rows={Object.entries(rows).map(([key, value]) => [msg(key), value])} />;
      }
      case 'connections':
        return (
          <Facts
            rows={[
              [msg('parent'), linked(block.getParent())],
              [msg('next'), linked(block.getNextBlock())],
              [msg('first'), linked(block.getRootBlock())]
            ]}
          />
        );
      case 'inputs': {
        const fields = Object.values(record.fields).map(({name: field, value}) => [field, String(value)]);
        // An input holds nothing, a shadow, shown by its own text, or a real block, shown by name
        // and id.
        const held = inputs.map(input => {
          const inside = block.getInputTargetBlock(input.name);
          return [
            input.name,
            inside ? (inside.isShadow() ? inside.toString() : linked(inside as CodeBlock)) : msg('none')
          ];
        });
        return <Facts rows={[...fields, ...held]} />;
      }
      case 'script':
        return (
          <ol className={styles.outline}>
            {block
              .getRootBlock()
              .getDescendants(true)
              .filter(one => !one.isShadow())
              .map(one => (
                <li key={one.id} style={{marginInlineStart: depthOf(one) * 20}}>
                  {button(one)}
                </li>
              ))}
          </ol>
        );
      case 'threads': {
        // Threads are found by the top block, so the blocks of one script all list the same
        // threads.
        const first = block.getRootBlock().id;
        const threads = vm.runtime.threads.filter(({topBlock}) => topBlock === first);
        if (!threads.length) return <p className={styles.note}>{msg('noThreads')}</p>;
        return (
          <Facts
            rows={threads.map(thread => [
              thread.target?.getName() ?? '',
              msg(thread.status === 0 ? 'running' : 'waiting')
            ])}
          />
        );
      }
      // The key is the text: a render that finds the block unchanged keeps the editor, and a
      // changed block gets a new one.
      case 'block':
        return (
          <JsonEditor
            key={blockText(record)}
            text={blockText(record)}
            isDark={isDark}
            msg={msg}
            onApply={value => changeBlock(given, block, record, value)}
          />
        );
    }
  };

  return (
    <>
      <Sidebar ariaLabel={msg('title')} width="narrow">
        {pages.map(([one, icon]) => (
          <SidebarItem
            key={one}
            icon={icon}
            label={msg(one)}
            selected={one === page}
            badge={one === 'inputs' ? inputs.length : 0}
            onClick={() => {
              // Read at each click, so that the page opens with the present project.
              if (one === 'project') readProject();
              setPage(one);
            }}
          />
        ))}
      </Sidebar>
      <div className={styles.page}>
        <nav className={styles.path}>
          <b>{vm.editingTarget?.getName()}</b>
          {outer.map(button)}
        </nav>
        {content()}
      </div>
    </>
  );
}

/**
 * Keyed by position, because names can repeat, as when a script has two threads in one sprite.
 */
const Facts = ({rows}: {rows: string[][]}) => (
  <dl className={styles.facts}>
    {rows.map(([name, value], i) => (
      <div key={i}>
        <dt>{name}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
);

/**
 * Counts the blocks that enclose this one, not those above it in a stack: inside two loops it is
 * 2, which the outline indents by 40 pixels.
 */
function depthOf(block: CodeBlock): number {
  let depth = 0;
  for (let one = block.getSurroundParent(); one; one = one.getSurroundParent()) depth++;
  return depth;
}

/** Where the block hangs is changed by dragging it. */
const blockText = ({opcode, fields, inputs, mutation}: BlockRecord): string =>
  JSON.stringify({opcode, fields, inputs, ...(mutation && {mutation})}, null, 2);

/**
 * Builds a block from the edited record and puts it in the place of the old one; a returned text
 * is the message to show. The checks come before any change, so an empty opcode or missing
 * `fields` leaves the workspace alone.
 */
function changeBlock({vm, library, msg}: Inspected, block: CodeBlock, record: BlockRecord, value: any): string | void {
  const isBlock = isRecord(value) && !!value.opcode && typeof value.opcode === 'string';
  if (!isBlock || !isRecord(value.fields) || !isRecord(value.inputs)) return msg('noBlock');
  // Other keys of the edited text are dropped, so the block keeps the id of its record even if
  // somebody typed another.
  const {opcode, fields, inputs, mutation} = value as unknown as BlockRecord;
  const {x, y} = block.getRelativeToSurfaceXY();
  // Built at its place, or its comments would move when it is joined to its script.
  const changed = {...record, opcode, fields, inputs, mutation, next: null, topLevel: true, x, y};
  const {blocks, comments} = vm.editingTarget!;
  // A copy with the changed record laid over it: the virtual machine's own blocks stay as they
  // are, while blocks inside the inputs can still be found.
  const records = {blocks: {...blocks._blocks, [record.id]: changed}, comments};
  try {
    // Done before the workspace is touched, so a record that cannot be turned into XML changes
    // nothing there.
    const xml = library.Xml.recordsToDom(records, record.id)!;
    inOneStep(library, () => {
      // `next: null` kept the blocks below out of the replacement, so they are taken off here and
      // joined to it afterwards. Where the new block has no connection below, they stay detached.
      const below = block.getNextBlock()?.previousConnection;
      below?.disconnect();
      const replacement = replaceBlock(library, block, xml);
      if (below) replacement.nextConnection?.connect(below);
    });
  } catch {
    return msg('unbuilt');
  }
}

/**
 * Parsed and written again for the indentation alone.
 */
const projectText = (vm: VM): string => JSON.stringify(JSON.parse(vm.toJSON()), null, 2);
