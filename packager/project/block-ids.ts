const SIGNS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ!#%()*+,-./:;=?@[]^_`{|}~';

/** Counted like the columns of a table: a … ~, aa, ab … */
export function idAt(index: number): string {
  let id = '';
  for (let rest = index; rest >= 0; rest = Math.floor(rest / SIGNS.length) - 1) id = SIGNS[rest % SIGNS.length] + id;
  return id;
}

/** Gives blocks short names, the shortest to those that are mentioned most. */
export class IdGenerator {
  readonly references = new Map<string, number>();
  readonly generatedIds = new Map<string, string>();
  readonly skippedIds = new Set(['of']);

  addReference(id: string): void {
    this.references.set(id, (this.references.get(id) ?? 0) + 1);
  }

  generateNewIds(): void {
    const byUse = [...this.references].sort(([, a], [, b]) => b - a);
    let index = 0;
    for (const [id] of byUse) {
      while (this.skippedIds.has(idAt(index))) index++;
      this.generatedIds.set(id, idAt(index++));
    }
  }

  getNewId(id: string): string {
    return this.generatedIds.get(id) ?? id;
  }
}
