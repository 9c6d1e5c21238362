import {firstFree, plainName} from '../source-tree';

/** The variables, lists or messages of a target, which sources know by name and project files by id. */
export class NamedEntries<Entry> {
  /** Name → id. Of several with one name, the first counts. */
  readonly ids = new Map<string, string>();
  /** The same with the names in small letters. */
  private readonly idsInAnyCase = new Map<string, string>();

  /** `taken` has all ids of the project: its parts are not told apart everywhere. */
  constructor(
    private readonly entries: Record<string, Entry>,
    private readonly taken: Set<string>
  ) {
    for (const [id, entry] of Object.entries(entries)) {
      taken.add(id);
      this.remember(id, entry);
    }
  }

  private remember(id: string, entry: Entry): void {
    const name = String(Array.isArray(entry) ? entry[0] : entry);
    if (!this.ids.has(name)) this.ids.set(name, id);
    const small = name.toLowerCase();
    if (!this.idsInAnyCase.has(small)) this.idsInAnyCase.set(small, id);
  }

  has(name: string): boolean {
    return this.ids.has(name);
  }

  /** In place of what has this id or, without an id, this name. */
  set(name: string, entry: Entry, id: string | null = null): void {
    const key = id ?? this.ids.get(name) ?? this.freshId(name);
    this.taken.add(key);
    this.entries[key] = entry;
    this.remember(key, entry);
  }

  /** Answers its id. */
  find(name: string, make: () => Entry): string {
    if (!this.ids.has(name)) this.set(name, make());
    return this.ids.get(name)!;
  }

  /** For messages, whose names may be written in capital and small letters: from here on, this name stands for it, too. */
  findInAnyCase(name: string, make: () => Entry): string {
    const id = this.ids.get(name) ?? this.idsInAnyCase.get(name.toLowerCase()) ?? this.find(name, make);
    this.ids.set(name, id);
    return id;
  }

  private freshId(name: string): string {
    const plain = plainName(name, '_');
    return firstFree(/^[A-Za-z_]/.test(plain) ? plain : `_${plain}`, id => this.taken.has(id));
  }
}
