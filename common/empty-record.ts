/** Without inherited members: ids and names come from files and can be any text, "__proto__" and "constructor" too. */
export function emptyRecord<T>(): Record<string, T> {
  return Object.create(null);
}

/** For the many small records of blocks, which are quicker with the usual prototype. */
export function setOwn<T>(record: Record<string, T>, name: string, value: T): void {
  if (name !== '__proto__') record[name] = value;
  else Object.defineProperty(record, name, {value, writable: true, enumerable: true, configurable: true});
}

/** Of a record that may have inherited members. */
export function ownValue<T>(record: Readonly<Record<string, T>>, name: string): T | undefined {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}

/** Lists are none. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
