import {flushSync} from 'react-dom';
import type {MessageDescriptor} from 'react-intl';
import {Listeners} from '../../../common/listeners';
import {nextTurn} from '../../../common/turns';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {findTargetOfFolder, MAIN_FILE, mayHaveFolder, spriteNameIn} from '../../../text-language';
import {targetIdsOf} from '../../../vm/operations/originals';
import type {VM} from '../../../vm/virtual-machine';
import {isGuest} from '../../base/rooms/current';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {setOpenText} from '../../base/open-text';
import {pageStore} from '../../base/page-store';
import {whenShowing} from '../../opening-and-saving/load-project';
import {whenRestored} from '../../opening-and-saving/restore-repository';
import {isGivenUp} from '../version-control/errors/given-up';
import {getFs, workingTree as tree} from '../version-control/git-operations';
import {SourceProblems, type PendingMerge} from '../version-control/tree-interface';
import {giveUpTypedText} from '../version-control/typed-text';
import {hasUnappliedText} from '../version-control/files/waiting-text';
import {readWorktreeFile, writeWorktreeFile} from '../version-control/tree-files';
import {createDocument, isChanged, joinText, meantText, NEVER, replaceText, type OpenDocument} from './documents';
import {isEditable, isSource, languageForPath, nameOf} from './files';
import {
  closeEverywhere,
  currentFile,
  emptyLayout,
  focusedGroup,
  renameFile,
  showFile,
  type Layout
} from './groups/layout';
import {messages} from './messages';
import type {Monaco} from './monaco';

export type CodeEditor = ReturnType<typeof Monaco.editor.create>;

/** In milliseconds, from the first change until typed text is safe from a crash. */
const KEEP_AFTER = 2000;
const LEAVING = ['beforeunload', 'pagehide', 'pointerdown', 'keydown'];

/** What the source editor shows. */
export interface WorkbenchState {
  /** All files of the working tree, sorted. */
  files: readonly string[];
  layout: Layout;
  /** Paths of open files that were changed since they were read or written. */
  unsaved: ReadonlySet<string>;
  merge: PendingMerge | null;
  status: string;
  /** What has failed last; null when nothing has. */
  error: unknown;
  isBusy: boolean;
  isLoading: boolean;
  cursor: {line: number; column: number};
  /** A tab, or a file of the explorer. */
  isDragging: boolean;
}

/**
 * The project as text, while the source editor is shown: its open files, and the way of their text into the working tree
 * and the running project. Nothing here rejects; the status bar tells what has failed.
 */
export class Workbench {
  readonly documents = new Map<string, OpenDocument>();
  /** The code editor of each group, by the group's id. */
  readonly editors = new Map<number, CodeEditor>();
  state: WorkbenchState = {
    files: [],
    layout: emptyLayout,
    unsaved: new Set(),
    merge: null,
    status: pageText(messages.preparing),
    error: null,
    isBusy: false,
    isLoading: true,
    cursor: {line: 1, column: 1},
    isDragging: false
  };
  #monaco!: typeof Monaco;
  readonly #listeners = new Listeners();
  #work = 0;
  /** Writes and applications run one after the other. */
  #queue: Promise<unknown> = Promise.resolve();
  /** The project has all that was saved. */
  #isApplied = true;
  #isApplying = false;
  #isDisposed = false;
  #leaving: Promise<boolean> | null = null;
  #keeping: ReturnType<typeof setTimeout> | undefined;
  /** By their folders, whose names need not tell them: Chinese ones never do. */
  #spriteNames = new Map<string, string>();
  #isAskedToLeave = false;

  constructor(readonly vm: VM) {}

  get monaco(): typeof Monaco {
    return this.#monaco;
  }

  readonly subscribe = this.#listeners.subscribe;

  update(changes: Partial<WorkbenchState>): void {
    if (this.#isDisposed) return;
    this.state = {...this.state, ...changes};
    this.#listeners.tell();
  }

  say(message: MessageDescriptor, values?: Record<string, unknown>): void {
    this.update({status: pageText(message, values)});
  }

  /** Does something that others wait for. What fails stands in the status bar. */
  async attempt<T>(work: () => Promise<T>): Promise<T | undefined> {
    this.#work++;
    this.update({isBusy: true});
    try {
      return await work();
    } catch (error) {
      // Who has given up needs no reason.
      this.update({error: isGivenUp(error) ? null : error});
      return undefined;
    } finally {
      this.#work--;
      this.update({isBusy: this.#work > 0});
    }
  }

  /** Shows the files of the project, or those of a merge that waits. */
  async open(monaco: Promise<typeof Monaco>): Promise<void> {
    this.vm.runtime.on('PROJECT_LOADED', this.#followLoad);
    for (const type of LEAVING) addEventListener(type, this.#followLeaving, true);
    setOpenText({
      isWaiting: () => this.state.unsaved.size > 0 || !this.#isApplied,
      apply: async () => {
        await this.saveAll({mustApply: !this.#isApplied});
      },
      keep: () => {
        for (const path of this.state.unsaved) void this.saveFile(path, false);
      },
      refreshAndApply: this.refreshAndApply,
      write: () => this.#writeHere(),
      move: folders => this.#moveFolders(folders)
    });
    try {
      const merge = await tree.getPendingMerge();
      const [loaded, files] = await Promise.all([monaco, this.#prepare()]);
      if (this.#isDisposed) return;
      this.#monaco = loaded;
      // Left with errors, or typed in a window that was killed.
      this.#isApplied = merge !== null || !(await hasUnappliedText(getFs().promises));
      this.update({files, merge});
      void this.#readSpriteNames();
      for (const path of merge?.conflicts ?? []) await this.openFile(path);
      if (!merge) await this.#openFirst();
      if (merge) this.say(messages.resolveConflicts, {count: merge.conflicts.length});
      else this.say(messages.ready);
      if (!this.#isApplied) void this.#lookForProblems();
    } catch (error) {
      this.update({error});
    }
    this.update({isLoading: false});
  }

  /** Who wants to keep the text of another project goes on seeing it, and can copy it. */
  async #prepare(): Promise<string[]> {
    try {
      return await tree.preparePlinkenWorkspace(this.vm);
    } catch (error) {
      if (!isGivenUp(error)) throw error;
      return tree.listWorktreeFiles();
    }
  }

  dispose(): void {
    this.#isDisposed = true;
    this.vm.runtime.off('PROJECT_LOADED', this.#followLoad);
    for (const type of LEAVING) removeEventListener(type, this.#followLeaving, true);
    this.#keepTyped();
    setOpenText(null);
    for (const {model} of this.documents.values()) model.dispose();
    this.documents.clear();
    // The caret stays in the page, and Chromium looks for its place in every frame: in a large game this takes longest.
    getSelection()?.removeAllRanges();
  }

  /** When the page goes after a question, the user has agreed to lose what is unsaved. */
  readonly #followLeaving = ({type}: Event): void => {
    if (type !== 'pagehide') this.#isAskedToLeave = type === 'beforeunload';
    else if (this.#isAskedToLeave) giveUpTypedText();
  };

  /** The window may be killed before anything is saved. */
  #keepTyped(): void {
    clearTimeout(this.#keeping);
    this.#keeping = undefined;
    const typed = [...this.documents].filter(([, document]) => isChanged(document));
    const files = typed.map(([path, document]) => [path, {base: document.base, text: meantText(document)}] as const);
    tree
      .keepTypedText(Object.fromEntries(files))
      .catch(error => guiLog.error('Typed text is not safe from a crash:', error));
  }

  /** Another project, or another version of this one, has come: its files are other files. */
  readonly #followLoad = (): void => {
    if (this.#isApplying) return;
    const {number, project} = this.vm.lastLoad;
    // What was typed belongs to a new copy of the project, too.
    const isSame = project !== number;
    if (!isSame) {
      this.#forgetText(this.documents.keys());
      // Before the window takes the new project's repository: the note would wait beside this one.
      this.#keepTyped();
    }
    void this.#enqueue(async () => {
      // The files of another project may lie elsewhere.
      await whenShowing(pageStore()!).catch(() => {});
      await nextTurn();
      await whenRestored();
      if (this.#isDisposed) return;
      await this.attempt(async () => {
        const merge = await tree.getPendingMerge();
        if (!merge) await this.#prepare();
        if (!isSame) this.#isApplied = merge !== null || !(await hasUnappliedText(getFs().promises));
        this.update({merge, error: null});
        await this.refreshFiles();
        if (!merge) this.say(this.state.unsaved.size ? messages.unsaved : messages.ready);
        if (currentFile(this.state.layout) === null) await this.#openFirst();
      });
      if (!this.#isApplied) await this.#lookForProblems();
    });
  };

  /** Text that was left with errors, or has come with them, says at once what is wrong in it. */
  #lookForProblems(): Promise<void> {
    return this.attempt(() => tree.checkText());
  }

  /** What was typed there is about something that is gone. */
  #forgetText(paths: Iterable<string>): void {
    for (const path of paths) {
      const document = this.documents.get(path);
      if (document) document.savedVersion = document.model.getAlternativeVersionId();
    }
    this.#noticeChanges();
  }

  async openFile(path: string, group?: number): Promise<void> {
    if (!isEditable(path)) return;
    try {
      await this.#load(path);
      if (this.#isDisposed) return;
      // The group's editor has to show the file before it can get the focus.
      const {layout, error} = this.state;
      // Who looks at one error still needs the others.
      flushSync(() =>
        this.update({layout: showFile(layout, path, group), error: error instanceof SourceProblems ? error : null})
      );
      this.focusedEditor()?.focus();
    } catch (error) {
      this.update({error});
    }
  }

  /** Opens a file at a place. */
  async openAt(path: string, line = 1, column = 1): Promise<void> {
    await this.openFile(path);
    const editor = this.focusedEditor();
    const position = {lineNumber: line, column};
    editor?.setPosition(position);
    editor?.revealPositionInCenterIfOutsideViewport(position);
    editor?.focus();
  }

  focusedEditor(): CodeEditor | undefined {
    return this.editors.get(focusedGroup(this.state.layout).id);
  }

  async #load(path: string): Promise<void> {
    if (this.documents.has(path)) return;
    const text = await this.readText(path);
    if (this.documents.has(path) || this.#isDisposed) return;
    const document = createDocument(this.#monaco, text, languageForPath(path));
    this.documents.set(path, document);
    document.model.onDidChangeContent(() => this.#noticeChanges(true));
  }

  readonly readText = async (path: string): Promise<string> =>
    new TextDecoder().decode(await tree.readWorktreeFile(path));

  #noticeChanges(isTyping = false): void {
    this.#keeping ??= setTimeout(() => this.#keepTyped(), KEEP_AFTER);
    const unsaved = new Set([...this.documents].filter(([, document]) => isChanged(document)).map(([path]) => path));
    const {unsaved: before} = this.state;
    if (unsaved.size === before.size && [...unsaved].every(path => before.has(path))) return;
    this.update({unsaved});
    if (!isTyping) return;
    if (unsaved.size < before.size) {
      if (unsaved.size === 0) this.say(messages.ready);
      return;
    }
    this.say(messages.unsaved);
    // It would be lost with the project.
    this.vm.runtime.emitProjectChanged();
  }

  closeDocument(path: string): void {
    const document = this.documents.get(path);
    if (!document) return;
    this.documents.delete(path);
    // A comparison has to let go of the text before that ends.
    flushSync(() => this.update({layout: closeEverywhere(this.state.layout, path)}));
    document.model.dispose();
    this.#noticeChanges();
  }

  /** The open text goes with the file. */
  moveDocument(from: string, to: string): void {
    const document = this.documents.get(from);
    if (!document) return;
    this.documents.delete(from);
    this.documents.set(to, document);
    this.#monaco.editor.setModelLanguage(document.model, languageForPath(to));
    this.update({layout: renameFile(this.state.layout, from, to)});
    this.#noticeChanges();
  }

  #moveFolders(folders: ReadonlyMap<string, string>): void {
    const moves = [...this.documents.keys()].flatMap(path => {
      const [folder] = path.split('/');
      const to = folders.get(folder);
      return to === undefined ? [] : [[path, to + path.slice(folder.length)] as const];
    });
    // Two sprites may have changed names.
    for (const [from, to] of moves) this.moveDocument(from, `${to}~`);
    for (const [, to] of moves) this.moveDocument(`${to}~`, to);
  }

  /** Open files follow the working tree, unless they have text of their own. */
  async refreshFiles(): Promise<void> {
    const files = await tree.listWorktreeFiles();
    this.update({files});
    void this.#readSpriteNames();
    for (const [path, document] of this.documents) {
      if (isChanged(document)) continue;
      if (!files.includes(path)) {
        this.closeDocument(path);
        continue;
      }
      const text = await this.readText(path);
      if (!isChanged(document)) replaceText(this.#monaco, document, text);
    }
    this.#noticeChanges();
  }

  readonly refreshAndApply = async (): Promise<void> => {
    await this.attempt(() => this.refreshFiles());
    await this.applyProject();
  };

  /** Makes the project what the working tree describes. Answers whether that was possible. */
  applyProject(): Promise<boolean> {
    return this.#enqueue(() => this.#apply());
  }

  async #apply(): Promise<boolean> {
    this.say(messages.applying);
    this.#isApplying = true;
    this.#isApplied = false;
    const isDone = await this.attempt(async () => {
      await tree.applyPlinkenWorkspace(this.vm);
      return true;
    });
    this.#isApplying = false;
    if (!isDone) {
      this.say(isGuest() || !this.state.error ? messages.unsaved : messages.hasErrors);
      // Files of a sprite with a new name are elsewhere now.
      await this.refreshFiles().catch(() => {});
      return false;
    }
    this.#isApplied = true;
    // What the project had changed by itself stands in the text now, too.
    await this.attempt(() => this.refreshFiles());
    this.update({error: null});
    this.say(messages.updated);
    return true;
  }

  saveFile(path: string, apply = true): Promise<boolean> {
    const document = this.documents.get(path);
    if (!document) return Promise.resolve(true);
    const {model} = document;
    const typed = {text: meantText(document), version: model.getAlternativeVersionId()};
    const id = model.getVersionId();
    return this.#enqueue(async () => {
      // Its sprite may have been renamed while this has waited.
      const place = [...this.documents].find(([, each]) => each === document)?.[0] ?? path;
      try {
        // Who saves twice in a row means the text with what the first save has brought.
        if (!model.isDisposed() && id === model.getVersionId()) typed.text = meantText(document);
        if (!document.replaced.has(id)) await this.#write(place, document, typed, tree);
      } catch (error) {
        this.update({error});
        this.say(messages.saveFailed);
        return false;
      }
      this.update({error: null});
      this.say(messages.saved, {filepath: this.shownPath(place)});
      return apply ? this.#apply() : true;
    });
  }

  /** Answers whether all is written, and is part of the project. */
  async saveAll({mustApply = false} = {}): Promise<{isWritten: boolean; isApplied: boolean}> {
    const saves = [...this.state.unsaved].map(path => this.saveFile(path, false));
    const isWritten = !(await Promise.all(saves)).includes(false);
    const isApplied = saves.length > 0 || mustApply ? await this.applyProject() : this.#isApplied;
    return {isWritten, isApplied};
  }

  async #write(
    path: string,
    document: OpenDocument,
    {text, version}: {text: string; version: number},
    {readWorktreeFile: read, writeWorktreeFile: write}: Pick<typeof tree, 'readWorktreeFile' | 'writeWorktreeFile'>
  ): Promise<void> {
    const now = await read(path).then(
      content => new TextDecoder().decode(content),
      () => null
    );
    // Somebody else may have changed the file since: a program in the terminal, or the project.
    const joined = joinText(path, text, document.base, now);
    if (joined !== now) await write(path, joined);
    this.#isApplied = false;
    const isStill = document.model.getAlternativeVersionId() === version;
    if (isStill) replaceText(this.#monaco, document, joined);
    else Object.assign(document, {base: text, savedVersion: joined === text ? version : NEVER});
    this.#noticeChanges();
    // At once: the note would be joined with what is saved now, should the project hang as soon as it runs.
    this.#keepTyped();
  }

  /** For whoever holds the lock of the working tree. */
  async #writeHere(): Promise<void> {
    for (const path of this.state.unsaved) {
      const document = this.documents.get(path)!;
      const typed = {text: meantText(document), version: document.model.getAlternativeVersionId()};
      await this.#write(path, document, typed, {readWorktreeFile, writeWorktreeFile});
      // It is in no project yet.
      document.savedVersion = NEVER;
    }
    this.#noticeChanges();
  }

  #enqueue<T>(work: () => Promise<T>): Promise<T> {
    const done = this.#queue.then(work);
    this.#queue = done.catch(() => {});
    return done;
  }

  async commitMerge(): Promise<void> {
    await this.attempt(async () => {
      // Also without a change in the text: files that are settled as a whole are not in the project yet.
      const {isWritten} = await this.saveAll({mustApply: true});
      if (!isWritten) return;
      await tree.completeEditorMerge();
      this.update({merge: null, error: null});
      if (!this.#isApplied) await this.applyProject();
      this.say(messages.mergeCommitted);
    });
  }

  async abortMerge(): Promise<void> {
    const answers = {yes: pageText(messages.abortYes), no: pageText(messages.abortNo)};
    if (!(await showConfirm(pageText(messages.abortTitle), pageText(messages.abortText), answers))) return;
    await this.attempt(async () => {
      await tree.abortEditorMerge();
      this.#forgetText(this.state.merge?.conflicts ?? []);
      this.update({merge: null});
      await this.refreshFiles();
      await this.applyProject();
      this.say(messages.mergeAborted);
    });
  }

  /** Answers false when the user stays: something could not be written, or has errors that he wants to mend. */
  leave(): Promise<boolean> {
    this.#leaving ??= this.#leave().finally(() => {
      this.#leaving = null;
    });
    return this.#leaving;
  }

  async #leave(): Promise<boolean> {
    // Version control may have written the text.
    const {isWritten, isApplied} = await this.saveAll({mustApply: !this.#isApplied});
    if (!isWritten) return false;
    // Without an error, the user has just said that he keeps the text as it is.
    if (!isApplied && this.state.error) {
      const answers = {yes: pageText(messages.leave), no: pageText(messages.stay)};
      const reason = pageText(isGuest() ? messages.leaveAsGuest : messages.leaveText);
      if (!(await showConfirm(pageText(messages.leaveTitle), reason, answers))) return false;
    }
    const path = currentFile(this.state.layout);
    if (path) this.#showTargetOf(path);
    return true;
  }

  /** The file of the sprite whose blocks were shown, as the way back leads to the sprite of the open file. */
  async #openFirst(): Promise<void> {
    const {files} = this.state;
    const first = (await this.#findMainFile()) ?? files.find(isSource) ?? files.find(isEditable);
    if (first) await this.openFile(first);
  }

  async #findMainFile(): Promise<string | undefined> {
    const shown = this.vm.editingTarget;
    if (!shown) return undefined;
    const folders = this.state.files
      .filter(path => /^[^/]+\/main\.plinken$/.test(path))
      .map(path => path.split('/')[0]);
    // Nearly always its name tells, and the other files need not be read.
    const isLikely = (folder: string): number => Number(mayHaveFolder(shown.getName(), folder));
    for (const folder of folders.sort((a, b) => isLikely(b) - isLikely(a))) {
      const path = `${folder}/${MAIN_FILE}`;
      const name = spriteNameIn(await this.readText(path));
      const isShown =
        name === null
          ? findTargetOfFolder(targetIdsOf(this.vm.runtime), folder)?.id === shown.id
          : name === shown.getName() && !shown.isStage;
      if (isShown) return path;
    }
    return undefined;
  }

  #showTargetOf(path: string): void {
    const folder = path.includes('/') ? path.split('/')[0] : nameOf(path).replace(/\.[^.]*$/, '');
    const target = this.#targetOf(folder);
    if (target) this.vm.setEditingTarget(target.id);
  }

  #targetOf(folder: string): {id: string; name: string} | undefined {
    const targets = targetIdsOf(this.vm.runtime);
    const name = this.#spriteNames.get(folder);
    return name === undefined ? findTargetOfFolder(targets, folder) : targets.find(target => target.name === name);
  }

  async #readSpriteNames(): Promise<void> {
    const names = new Map<string, string>();
    for (const path of this.state.files) {
      const [folder, file] = path.split('/');
      const name = file === MAIN_FILE ? spriteNameIn(await this.readText(path).catch(() => '')) : null;
      if (name !== null) names.set(folder, name);
    }
    const isSame =
      names.size === this.#spriteNames.size && [...names].every(([a, b]) => this.#spriteNames.get(a) === b);
    if (isSame) return;
    this.#spriteNames = names;
    // The explorer shows them.
    this.update({files: [...this.state.files]});
  }

  /** The sprite of a folder that has another name than the sprite. */
  nameOfFolder(folder: string): string | null {
    const name = this.#spriteNames.get(folder) ?? findTargetOfFolder(targetIdsOf(this.vm.runtime), folder)?.name;
    return name === undefined || name === folder ? null : name;
  }

  /** The path with the sprite's name in it, where its folder has another one. */
  shownPath(path: string): string {
    const [folder] = path.split('/', 1);
    return (this.nameOfFolder(folder) ?? folder) + path.slice(folder.length);
  }
}
