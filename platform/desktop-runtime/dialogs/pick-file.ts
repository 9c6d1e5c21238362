import {mkdir, readdir, stat} from 'node:fs/promises';
import {homedir} from 'node:os';
import {basename, dirname, extname, join, resolve, sep} from 'node:path';
import type {FileQuestion} from '../api';
import type {BridgeLink} from '../bridge-link';
import {showDialog, type DialogHost} from './dialog';
import {textsOf, type DialogTexts} from './texts';

interface Entry {
  name: string;
  isFolder: boolean;
  modified: number;
}
interface Listing {
  folder: string;
  above: string | null;
  entries: Entry[];
}
interface Place {
  icon: string;
  label: string;
  folder: string;
}
/** The folder's contents, or why there are none to see. */
type Visit = Listing | {problem: string};
/** `pick` gives back a folder that was meant, a file that would be replaced, or what is wrong, else it ends the dialog. */
type Picked = {folder: string} | {exists: string} | {problem: string} | null;

interface Shown {
  purpose: 'open' | 'save';
  name: string;
  filter: string;
  places: Place[];
  texts: DialogTexts;
  start: Listing;
}

export async function pickFile(host: DialogHost, question: FileQuestion): Promise<string | null> {
  const {purpose, filter} = question;
  const texts = textsOf(host.options.locale?.());
  const places = placesOf(texts);
  const endings = (filter?.endings ?? []).map(e => `.${e.toLowerCase()}`);
  const fits = (name: string): boolean => !endings.length || endings.includes(extname(name).toLowerCase());
  let chosen: string | null = null;

  const pathOf = (folder: string, text: string): string => resolve(folder, text.replace(/^~(?=$|[\\/])/, homedir()));

  function visit(from: string, text: string): Promise<Visit> {
    const folder = pathOf(from, text);
    return list(folder, fits).catch((error: NodeJS.ErrnoException) => {
      const isMissing = error.code === 'ENOENT' || error.code === 'ENOTDIR';
      const missing = purpose === 'open' ? texts.nothingThere : texts.noFolder;
      return {problem: (isMissing ? missing : texts.closedFolder).replace('{name}', () => folder)};
    });
  }

  async function pick(folder: string, text: string, replace: boolean): Promise<Picked> {
    const path = pathOf(folder, text);
    const found = await stat(path).catch(() => undefined);
    if (found?.isDirectory()) return {folder: path};
    if (purpose === 'open') {
      // Mistyped, or gone while it was listed: the visit says so.
      if (!found) return {folder: path};
      chosen = path;
      return null;
    }
    const target = fits(path) ? path : path + endings[0];
    const there = target === path ? found : await stat(target).catch(() => undefined);
    if (there && !replace) return {exists: basename(target)};
    // A name with a slash leads to another folder.
    const place = dirname(target);
    if (!(await isFolder(place))) return {problem: texts.noFolder.replace('{name}', () => place)};
    chosen = target;
    return null;
  }

  await showDialog<void, Shown>(host, {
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
      places: await places,
      start: await listNearest(question.folder, fits)
    },
    answers: {
      visit,
      pick,
      async make(folder: string, name: string) {
        const path = join(folder, basename(name));
        await mkdir(path);
        return list(path, fits);
      }
    }
  });
  return chosen;
}

/** The folder itself, else the first above it that can be read. */
async function listNearest(folder: string, fits: (name: string) => boolean): Promise<Listing> {
  const path = resolve(folder);
  const above = dirname(path);
  return list(path, fits).catch(() =>
    above === path ? {folder: path, above: null, entries: []} : listNearest(above, fits)
  );
}

const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    s => s.isDirectory(),
    () => false
  );

/** Hidden files and those that the filter leaves out are not listed. */
async function list(folder: string, fits: (name: string) => boolean): Promise<Listing> {
  const found = await readdir(folder, {withFileTypes: true});
  const entries = await Promise.all(
    found
      .filter(e => !e.name.startsWith('.'))
      .map(async e => {
        const facts = await stat(join(folder, e.name)).catch(() => undefined);
        return facts && {name: e.name, isFolder: facts.isDirectory(), modified: facts.mtimeMs};
      })
  );
  const order = new Intl.Collator(undefined, {numeric: true, sensitivity: 'base'});
  return {
    folder,
    above: dirname(folder) === folder ? null : dirname(folder),
    entries: entries
      .filter((e): e is Entry => e !== undefined && (e.isFolder || fits(e.name)))
      .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || order.compare(a.name, b.name))
  };
}

async function placesOf(texts: DialogTexts): Promise<Place[]> {
  const home = homedir();
  const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
  const drives = process.platform === 'win32' ? letters.map(letter => `${letter}:${sep}`) : ['/'];
  const places = [
    {icon: 'house', label: texts.home, folder: home},
    {icon: 'monitor', label: texts.desktop, folder: join(home, 'Desktop')},
    {icon: 'file', label: texts.documents, folder: join(home, 'Documents')},
    {icon: 'download', label: texts.downloads, folder: join(home, 'Downloads')},
    ...drives.map(folder => ({icon: 'hard-drive', label: folder === '/' ? texts.computer : folder, folder}))
  ];
  const there = await Promise.all(places.map(p => isFolder(p.folder)));
  return places.filter((_, index) => there[index]);
}

function showPicker(shell: BridgeLink, {purpose, name, filter, places, texts, start}: Shown): void {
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

  function element(tag: string, className: string, text: string): HTMLElement {
    return Object.assign(document.createElement(tag), {className, textContent: text});
  }
  function button(label: string, primary: boolean, act: () => void): HTMLButtonElement {
    const made = element('button', primary ? 'button primary' : 'button', label) as HTMLButtonElement;
    made.addEventListener('click', act);
    return made;
  }
  const cancel = (): void => void shell.call('done');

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
  const act = button(purpose === 'open' ? texts.open : texts.save, true, () => pick());
  function showChoice(): void {
    if (purpose === 'save') {
      const label = element('label', '', texts.name);
      label.append(field);
      footer.replaceChildren(label, button(texts.cancel, false, cancel), act);
    } else {
      footer.replaceChildren(element('span', '', filter), button(texts.cancel, false, cancel), act);
    }
  }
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
    keep.focus();
  }

  function show(next: Listing): void {
    listing = next;
    path.value = next.folder;
    problem.hidden = true;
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
        if (entry.isFolder)
          Object.assign(row.firstElementChild!, {role: 'img', ariaLabel: texts.folder, ariaHidden: null});
        row.append(element('span', '', entry.name), element('time', '', date.format(entry.modified)));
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
    if (purpose === 'save' && entry && !entry.isFolder) field.value = entry.name;
    act.disabled = purpose === 'open' ? !entry : !field.value.trim();
  }

  async function go(folder: string): Promise<void> {
    const found = await shell.call<Visit>('visit', listing.folder, folder);
    if ('folder' in found) show(found);
    else showProblem(found.problem);
  }
  function showProblem(text: string): void {
    problem.textContent = text;
    problem.hidden = false;
  }

  const enter = (index: number): void => {
    const entry = listing.entries[index];
    if (entry) void pick(entry.name);
  };

  const choice = (): string => (purpose === 'save' ? field.value.trim() : (listing.entries[at]?.name ?? ''));

  async function pick(text = choice(), replace = false): Promise<void> {
    if (!text) return;
    const picked = await shell.call<Picked>('pick', listing.folder, text, replace);
    if (!picked) cancel();
    else if ('folder' in picked) await go(picked.folder);
    else if ('problem' in picked) showProblem(picked.problem);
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
  make.addEventListener('click', () => {
    const row = document.createElement('li');
    row.className = 'folder';
    row.role = 'none';
    row.innerHTML = '<svg aria-hidden="true"><use href="#folder"/></svg>';
    const input = Object.assign(element('input', 'field', '') as HTMLInputElement, {value: texts.newFolder});
    input.ariaLabel = texts.newFolder;
    row.append(input);
    rows.prepend(row);
    input.select();
    input.addEventListener('blur', () => row.remove());
    input.addEventListener('keydown', event => {
      event.stopPropagation();
      if (event.key === 'Escape') input.blur();
      if (event.key === 'Enter' && input.value.trim()) {
        shell.call<Listing>('make', listing.folder, input.value.trim()).then(show, () => input.select());
      }
    });
  });
  addEventListener('keydown', event => {
    if (event.key === 'Escape') cancel();
    if (event.target === field && event.key === 'Enter' && !event.repeat) {
      event.preventDefault();
      void pick();
    }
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
      const fits = listing.entries.map(entry => entry.name.toLowerCase().startsWith(event.key.toLowerCase()));
      const next = fits.indexOf(true, at + 1);
      choose(next >= 0 ? next : fits.indexOf(true));
    }
  });

  document.body.append(picker);
  showChoice();
  show(start);
  if (purpose === 'save') {
    field.focus();
    field.setSelectionRange(0, name.includes('.') ? name.lastIndexOf('.') : name.length);
  } else {
    rows.focus();
  }
}
