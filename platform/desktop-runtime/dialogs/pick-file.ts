/*
 * Lets the user choose a file to open or a place to save one. The half in pickFile works on the
 * drive: it resolves names, lists folders, makes new ones and words what went wrong. The half in
 * showPicker draws the dialog and sends the user's wishes back as 'visit', 'pick' or 'make',
 * together with the folder on show. What returns is a listing to draw, the outcome of a pick, or a
 * problem to display. The call 'done' ends the dialog, with the chosen path or without one.
 */
import {mkdir, stat} from 'node:fs/promises';
import {homedir} from 'node:os';
import {basename, dirname, extname, resolve} from 'node:path';
import type {FileQuestion} from '../api';
import type {BridgeLink} from '../bridge-link';
import {showDialog, type DialogHost} from './dialog';
import {findPlaces, isFolder, list, listNearest, type Listing, type Place} from './folders';
import {textsOf, type DialogTexts} from './texts';

/** What the user is told in place of what he has asked for. */
interface Problem {
  /**
   * A finished sentence with the name already filled in. The dialog tells a failure from a result
   * by the presence of this key, so a successful answer must not have a key of that name.
   */
  problem: string;
}
/** The file, one that would be replaced, or a folder that was meant. */
type Picked = {file: string} | {exists: string} | {folder: string} | Problem;

interface Shown {
  purpose: 'open' | 'save';
  name: string;
  /**
   * Text for display, such as "Text (*.txt, *.md)", and empty without a filter. The matching
   * itself is done by fits in pickFile.
   */
  filter: string;
  places: Place[];
  texts: DialogTexts;
  start: Listing;
}

/** What the system's codes mean when a folder is made. */
const refusals: Readonly<Record<string, keyof DialogTexts>> = {
  ENAMETOOLONG: 'longName',
  EEXIST: 'takenName',
  EACCES: 'closedToNew',
  EPERM: 'closedToNew',
  EROFS: 'closedToNew'
};

/**
 * Resolves to an absolute path, or to null if the dialog ends without one. The chosen file is
 * neither opened nor written here; new folders are made while the dialog is still open.
 */
export async function pickFile(host: DialogHost, question: FileQuestion): Promise<string | null> {
  const {purpose, filter} = question;
  const texts = textsOf(host.options.locale?.());
  const endings = (filter?.endings ?? []).map(e => `.${e.toLowerCase()}`);
  // Case does not matter: the ending "TXT" is kept as ".txt", and "Plan.TXT" is compared as
  // ".txt". Without endings every name fits.
  const fits = (name: string): boolean => !endings.length || endings.includes(extname(name).toLowerCase());
  // Undefined, not a test that accepts everything: the listing shows hidden files that pass a
  // test, so without a filter such a test would bring nearly all of them into view.
  const listed = endings.length ? fits : undefined;

  // Text is taken relative to the folder on show, unless it is an absolute path. "~" and "~/notes"
  // begin at the home folder, while "~notes" stays an ordinary name. Empty text gives the folder
  // itself.
  const pathOf = (folder: string, text: string): string => resolve(folder, text.replace(/^~(?=$|[\\/])/, homedir()));
  // The name goes in through a function because a plain replacement string would give "$&" and the
  // like in a file name a special meaning.
  const problem = (text: string, name: string): Problem => ({problem: text.replace('{name}', () => name)});

  function visit(from: string, text: string): Promise<Listing | Problem> {
    const folder = pathOf(from, text);
    return list(folder, listed).catch((error: NodeJS.ErrnoException) => {
      // ENOTDIR comes when the path, or a part of it, is a file. For the user that is the same as
      // a folder that does not exist.
      const isMissing = error.code === 'ENOENT' || error.code === 'ENOTDIR';
      const missing = purpose === 'open' ? texts.nothingThere : texts.noFolder;
      return problem(isMissing ? missing : texts.closedFolder, folder);
    });
  }

  /** Waits as long as a drive takes: a file that only seems to be missing would be replaced without a question. */
  async function pick(folder: string, text: string, replace: boolean): Promise<Picked> {
    // Say "plan" is to be saved in /work with the ending ".txt". If /work/plan is a folder, it is
    // opened. Otherwise the target becomes /work/plan.txt, and that is the path checked for a file
    // to be replaced.
    const path = pathOf(folder, text);
    const found = await stat(path).catch(() => undefined);
    if (found?.isDirectory()) return {folder: path};
    // Mistyped, or gone while it was listed: the visit says so.
    if (purpose === 'open') return found ? {file: path} : {folder: path};
    // Without endings fits accepts everything, so endings[0] is read only when there is one. A
    // different ending is kept: "plan.doc" becomes "plan.doc.txt".
    const target = fits(path) ? path : path + endings[0];
    const name = basename(target);
    // Gives either the facts about what is there or an error code. ENOENT is the usual case for a
    // new file and simply goes on to the check of its folder.
    const there = await stat(target).catch((error: NodeJS.ErrnoException) => error.code);
    if (there === 'ENAMETOOLONG') return problem(texts.longName, name);
    if (typeof there === 'object' && !replace) return {exists: name};
    // A name with a slash leads to another folder.
    const place = dirname(target);
    return (await isFolder(place)) ? {file: target} : problem(texts.noFolder, place);
  }

  /** Opens the folder that is there already. */
  async function make(folder: string, text: string): Promise<Listing | Problem> {
    // As in the name of a file, a slash leads to another folder.
    const path = pathOf(folder, text);
    try {
      // With recursive, missing folders on the way are made too and an existing folder is no
      // error. That leaves EEXIST for a file that already has the name.
      await mkdir(path, {recursive: true});
    } catch (error) {
      const {code = ''} = error as NodeJS.ErrnoException;
      return problem(texts[refusals[code] ?? 'noNewFolder'], basename(path));
    }
    // Empty text resolves to the path itself, so the answer is the new folder's listing, ready to
    // be shown like that of any visit.
    return visit(path, '');
  }

  // Both may have to wait for a slow drive, so they run side by side. The dialog opens once both
  // are there.
  const [places, start] = await Promise.all([findPlaces(texts), listNearest(question.folder, listed)]);
  const chosen = await showDialog<string, Shown>(host, {
    over: question.over,
    title: question.title || (purpose === 'open' ? texts.openTitle : texts.saveTitle),
    content: {width: 720, height: 480},
    smallest: {width: 480, height: 320},
    show: showPicker,
    data: {
      purpose,
      texts,
      name: question.name ?? '',
      filter: filter ? `${filter.label} (${endings.map(e => `*${e}`).join(', ')})` : '',
      places,
      start
    },
    answers: {visit, pick, make}
  });
  // Cancel sends 'done' without a path; the caller gets null for that.
  return chosen ?? null;
}

function showPicker(shell: BridgeLink, {purpose, name, filter, places, texts, start}: Shown): void {
  // The state that the handlers below share: the folder on show, and the index of the chosen entry
  // in it, -1 while nothing is chosen.
  let listing = start;
  let at = -1;
  const picker = document.createElement('main');
  picker.className = 'picker';
  picker.innerHTML = `
    <div class="path">
      <button class="icon-button up"><svg aria-hidden="true"><use href="#arrow-up"/></svg></button>
      <input class="field" spellcheck="false">
      <button class="icon-button new"><svg aria-hidden="true"><use href="#folder-plus"/></svg></button>
    </div>
    <p class="problem" role="alert" hidden></p>
    <nav></nav>
    <ul tabindex="0" role="listbox"></ul>
    <footer></footer>`;
  const find = <E extends HTMLElement>(selector: string): E => picker.querySelector<E>(selector)!;
  const [up, path, make, problem, nav, rows, footer] = [
    find<HTMLButtonElement>('.up'),
    find<HTMLInputElement>('.field'),
    find<HTMLButtonElement>('.new'),
    find('.problem'),
    find('nav'),
    find('ul'),
    find('footer')
  ];
  path.ariaLabel = texts.folder;
  up.title = texts.folderAbove;
  make.title = texts.newFolder;
  make.hidden = purpose === 'open';

  // Names and labels go in as textContent, so markup in a file name is displayed and not
  // interpreted.
  function element(tag: string, className: string, text: string): HTMLElement {
    return Object.assign(document.createElement(tag), {className, textContent: text});
  }
  function button(label: string, primary: boolean, act: () => void): HTMLButtonElement {
    const made = element('button', primary ? 'button primary' : 'button', label) as HTMLButtonElement;
    made.addEventListener('click', act);
    return made;
  }
  const cancel = (): void => void shell.call('done');

  let asked = 0;
  /** Undefined when the user has asked for something else meanwhile, as a drive that hangs never answers. */
  async function ask<T extends object>(question: string, ...values: unknown[]): Promise<T | undefined> {
    // If a visit to a slow drive is turn 1 and the user then clicks another place, asked becomes
    // 2. When the answer to turn 1 arrives at last it no longer matches, and it cannot replace the
    // newer listing.
    const turn = ++asked;
    const isWanted = (): boolean => turn === asked;
    // After 1.5 seconds the user is told of the delay, but the question stays open: a late answer
    // still counts and hides this message.
    const slow = setTimeout(() => isWanted() && showProblem(texts.noAnswer), 1500);
    const answer = await shell.call<T | Problem>(question, listing.folder, ...values).finally(() => clearTimeout(slow));
    if (!isWanted()) return undefined;
    problem.hidden = true;
    if (!('problem' in answer)) return answer;
    showProblem(answer.problem);
    return undefined;
  }

  for (const place of places) {
    const made = document.createElement('button');
    made.innerHTML = `<svg aria-hidden="true"><use href="#${place.icon}"/></svg>`;
    made.append(element('span', '', place.label));
    made.dataset.folder = place.folder;
    made.addEventListener('click', () => go(place.folder));
    nav.append(made);
  }

  // The footer: what to do with the choice, or a question about it.
  const field = Object.assign(element('input', 'field', '') as HTMLInputElement, {value: name, spellcheck: false});
  // Made once and put back by showChoice, so that act.isConnected can tell whether the usual
  // footer or the question about replacing is on show.
  const act = button(purpose === 'open' ? texts.open : texts.save, true, () => finish());
  const leave = button(texts.cancel, false, cancel);
  function showChoice(): void {
    const kind = element('span', purpose === 'save' ? 'beside' : '', filter);
    const label = element('label', '', texts.name);
    label.append(field);
    footer.replaceChildren(...(purpose === 'save' ? [label] : []), kind, leave, act);
  }
  // The two names can differ: file is the name with its ending, as in "plan.txt", while text is
  // what was typed, "plan", and goes through pick a second time.
  function showReplace(file: string, text: string): void {
    const keep = button(texts.cancel, false, () => {
      showChoice();
      field.focus();
    });
    const replace = button(texts.replace, true, () => pick(text, true));
    // It stands where "Save" was: the second click of a double click means nothing.
    replace.disabled = true;
    setTimeout(() => (replace.disabled = false), 500);
    const exists = element(
      'span',
      'strong',
      texts.exists.replace('{name}', () => file)
    );
    exists.role = 'alert';
    footer.replaceChildren(exists, keep, replace);
    // With the focus on Cancel, pressing Enter once more does not replace the file.
    keep.focus();
  }

  /** Makes the folder whose name is being typed, and opens it. False when that has failed. */
  let newFolder: (() => Promise<boolean>) | undefined;

  function show(next: Listing): void {
    listing = next;
    // Cleared before the rows are replaced: if the field for a new folder loses the focus as it is
    // removed, its blur handler finds nothing to call.
    newFolder = undefined;
    path.value = next.folder;
    // A question about a file in the folder before.
    if (!act.isConnected) showChoice();
    up.disabled = next.above === null;
    for (const place of nav.children as Iterable<HTMLElement>) {
      const isHere = place.dataset.folder === next.folder;
      place.classList.toggle('here', isHere);
      place.ariaCurrent = String(isHere);
    }
    const date = new Intl.DateTimeFormat(document.documentElement.lang, {dateStyle: 'medium'});
    rows.replaceChildren(
      ...next.entries.map((entry, index) => {
        const row = document.createElement('li');
        row.className = entry.isFolder ? 'folder' : 'file';
        row.role = 'option';
        row.id = `entry-${index}`;
        row.innerHTML = `<svg aria-hidden="true"><use href="#${entry.isFolder ? 'folder' : 'file'}"/></svg>`;
        // The picture is the one sign that a row is a folder, so it gets a label for screen
        // readers; null takes aria-hidden away again.
        if (entry.isFolder)
          Object.assign(row.firstElementChild!, {role: 'img', ariaLabel: texts.folder, ariaHidden: null});
        // An unknown date has to stay blank, since formatting undefined would give the current
        // date.
        row.append(
          element('span', '', entry.name),
          element('time', '', entry.modified === undefined ? '' : date.format(entry.modified))
        );
        row.addEventListener('click', () => choose(index));
        row.addEventListener('dblclick', () => enter(index));
        return row;
      })
    );
    const isEmpty = !next.entries.length && purpose === 'open';
    if (isEmpty) rows.append(element('div', 'empty', texts.folderIsEmpty));
    rows.ariaLabel = next.folder;
    rows.ariaDescription = isEmpty ? texts.folderIsEmpty : '';
    rows.scrollTop = 0;
    choose(-1);
  }

  // The focus stays on the list, and aria-activedescendant names the chosen row for screen
  // readers. An index without a row, such as -1, clears the choice.
  function choose(index: number): void {
    const before = rows.children[at];
    before?.classList.remove('chosen');
    before?.removeAttribute('aria-selected');
    at = index;
    const row = rows.children[at];
    row?.classList.add('chosen');
    row?.setAttribute('aria-selected', 'true');
    row?.scrollIntoView({block: 'nearest'});
    rows.setAttribute('aria-activedescendant', row?.id ?? '');
    const entry = listing.entries[at];
    // Choosing a file takes over its name; choosing a folder leaves the typed name alone, so it
    // survives the way through the folders.
    if (purpose === 'save' && entry && !entry.isFolder) field.value = entry.name;
    act.disabled = purpose === 'open' ? !entry : !field.value.trim();
  }

  async function go(folder: string): Promise<void> {
    const found = await ask<Listing>('visit', folder);
    if (found) show(found);
  }
  function showProblem(text: string): void {
    problem.textContent = text;
    problem.hidden = false;
  }

  // Goes by the name and not by entry.isFolder, which may be a mere guess when the drive is slow.
  // The pick looks at the drive again and decides.
  const enter = (index: number): void => {
    const entry = listing.entries[index];
    if (entry) void pick(entry.name);
  };

  /** The project belongs into the folder whose name is still being typed. */
  async function finish(): Promise<void> {
    // Has to come first: a successful call shows the new folder, and the pick after it then
    // resolves the file's name in there. If the folder could not be made, nothing is saved
    // elsewhere instead.
    if (newFolder && !(await newFolder())) return;
    const text = purpose === 'save' ? field.value.trim() : (listing.entries[at]?.name ?? '');
    if (text) await pick(text);
  }

  async function pick(text: string, replace = false): Promise<void> {
    const picked = await ask<Exclude<Picked, Problem>>('pick', text, replace);
    if (!picked) return;
    if ('file' in picked) void shell.call('done', picked.file);
    else if ('folder' in picked) await go(picked.folder);
    else showReplace(picked.exists, text);
  }

  up.addEventListener('click', () => {
    if (listing.above !== null) void go(listing.above);
  });
  // It leads to folders, and to the file that is to be opened. Without Enter it keeps saying where we are.
  path.addEventListener('keydown', event => {
    if (event.key === 'Enter') void (purpose === 'open' ? pick(path.value.trim()) : go(path.value));
  });
  path.addEventListener('blur', () => {
    path.value = listing.folder;
  });
  field.addEventListener('input', () => {
    problem.hidden = true;
    act.disabled = !field.value.trim();
  });
  // A double click does not leave the field that its first click has brought.
  make.addEventListener('mousedown', event => event.preventDefault());
  make.addEventListener('click', () => {
    if (newFolder) return;
    const row = document.createElement('li');
    row.className = 'folder';
    row.role = 'none';
    row.innerHTML = '<svg aria-hidden="true"><use href="#folder"/></svg>';
    const input = Object.assign(element('input', 'field', '') as HTMLInputElement, {value: texts.newFolder});
    input.ariaLabel = texts.newFolder;
    row.append(input);
    rows.prepend(row);
    input.select();
    const giveUp = (): void => {
      newFolder = undefined;
      row.remove();
    };
    let making: Promise<boolean> | undefined;
    // An empty name counts as success, since there is nothing to make and saving can go on. After
    // a failure the row stays with its text selected, ready for another attempt.
    const open = async (): Promise<boolean> => {
      const text = input.value.trim();
      if (!text) {
        giveUp();
        return true;
      }
      const made = await ask<Listing>('make', text);
      making = undefined;
      if (made) show(made);
      else input.select();
      return made !== undefined;
    };
    // Clicking Save takes the focus from the field, so both the blur and finish may call this.
    // They share one promise, and the folder is asked for once.
    newFolder = () => (making ??= open());
    // Going to Cancel must not make a folder on the way out.
    input.addEventListener('blur', ({relatedTarget}) => {
      // It stays the page's active element when another program comes to the front.
      if (document.activeElement !== input && relatedTarget !== leave) void newFolder?.();
    });
    input.addEventListener('keydown', event => {
      // Otherwise Escape would reach the window's own handler and close the whole dialog instead
      // of just dropping the new folder.
      event.stopPropagation();
      if (event.key === 'Escape') giveUp();
      if (event.key === 'Enter') void newFolder?.();
    });
  });
  addEventListener('keydown', event => {
    if (event.key === 'Escape') cancel();
    if (event.target === field && event.key === 'Enter' && !event.repeat) {
      event.preventDefault();
      void finish();
    }
    // From here on keys steer the list. In the fields and on the buttons they keep their usual
    // meaning.
    if (event.target !== rows && event.target !== document.body) return;
    const last = listing.entries.length - 1;
    const moves: Record<string, number> = {
      ArrowDown: Math.min(at + 1, last),
      ArrowUp: Math.max(at - 1, 0),
      Home: 0,
      End: last
    };
    if (event.key in moves) {
      event.preventDefault();
      choose(moves[event.key]);
    } else if (event.key === 'Enter') enter(at);
    else if (event.key === 'Backspace') up.click();
    else if (event.key.length === 1 && !event.ctrlKey && !event.metaKey) {
      // A letter jumps to the next entry that begins with it, and past the end back to the first.
      // With alpha, beta and bravo and beta chosen, "b" goes to bravo, and "b" again to beta.
      // Without a match the choice is cleared.
      const fits = listing.entries.map(entry => entry.name.toLowerCase().startsWith(event.key.toLowerCase()));
      const next = fits.indexOf(true, at + 1);
      choose(next >= 0 ? next : fits.indexOf(true));
    }
  });

  // Comes before the rest, as act.isConnected in show and the calls of focus need the picker to be
  // in the document.
  document.body.append(picker);
  showChoice();
  show(start);
  if (purpose === 'save') {
    field.focus();
    // Selects the name without its ending: in "plan.txt" the first four characters, so that typing
    // keeps ".txt".
    field.setSelectionRange(0, name.includes('.') ? name.lastIndexOf('.') : name.length);
  } else {
    rows.focus();
  }
}
