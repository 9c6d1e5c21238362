import json from './json.plinken?raw';
import strings from './strings.plinken?raw';

/**
 * Packages of custom blocks, written in the language itself. What a sprite calls of them is copied into it, so that a
 * built project needs nothing of them to run.
 */
export const stdlibPackages: ReadonlyMap<string, {deps: readonly string[]; source: string}> = new Map([
  ['plinken/json', {deps: [], source: json}],
  ['plinken/strings', {deps: [], source: strings}]
]);

/** Copied custom blocks are marked as coming from the file of this name followed by the package's id. */
export const LIBRARY_FILE_PREFIX = 'plinken_lib/';

interface PackageInfo {
  /** The name by which files call the package, unless they import it as another. */
  namespace: string;
  defPrefix: string;
  /** The names of all definitions, with the prefix. */
  defs: ReadonlySet<string>;
}

export const stdlibPackageInfo: ReadonlyMap<string, PackageInfo> = new Map(
  Array.from(stdlibPackages, ([id, {source}]) => [
    id,
    {
      namespace: id.slice(id.lastIndexOf('/') + 1),
      defPrefix: `${id.replaceAll('/', '_')}_`,
      defs: new Set(Array.from(source.matchAll(/\bdef\s+@(\w+)/g), ([, name]) => name))
    }
  ])
);

/** How files call each definition: `json.get_from(…)` for plinken_json_get_from. */
export const stdlibProcedureIndex: ReadonlyMap<string, {namespace: string; method: string}> = new Map(
  [...stdlibPackageInfo.values()].flatMap(({namespace, defPrefix, defs}) =>
    Array.from(defs, name => [name, {namespace, method: name.slice(defPrefix.length)}] as const)
  )
);

/**
 * What `alias.method(…)` means in a file with these imports; null if it is no package. `ident` is null if the package has
 * no such definition.
 */
export function resolvePackageCall(
  importNamespaces: ReadonlyMap<string, string>,
  alias: string,
  method: string
): {moduleId: string; ident: string | null} | null {
  const moduleId = importNamespaces.get(alias);
  const info = moduleId === undefined ? undefined : stdlibPackageInfo.get(moduleId);
  if (!info) return null;
  const name = info.defPrefix + method;
  return {moduleId: moduleId!, ident: info.defs.has(name) ? name : null};
}

/** Every known package once, behind those that it needs. */
export function orderPackageImports(ids: Iterable<string>): string[] {
  const ordered = new Set<string>();
  const visited = new Set<string>();
  const visit = (id: string): void => {
    const entry = stdlibPackages.get(id);
    if (!entry || visited.has(id)) return;
    visited.add(id);
    entry.deps.forEach(visit);
    ordered.add(id);
  };
  for (const id of ids) visit(id);
  return [...ordered];
}
