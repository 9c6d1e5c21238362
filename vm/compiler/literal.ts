import type {RuntimeInterface} from '../../project/runtime-interface';

/**
 * What a script stores when its author typed a value: a number where that loses nothing, so that calculating with it
 * needs no conversion. The name of a costume or sound stays a text, because numbers mean positions there.
 */
export function readLiteral(value: unknown, runtime?: RuntimeInterface): string | number {
  const text = String(value);
  const number = Number(text);
  if (Number.isNaN(number) || String(number) !== text) return text;
  return runtime && assetNames(runtime).has(text) ? text : number;
}

const known = new WeakMap<RuntimeInterface, Set<string>>();

/** The names of all costumes and sounds. They are gathered once for everything that compiles in one go. */
export function assetNames(runtime: RuntimeInterface): ReadonlySet<string> {
  const present = known.get(runtime);
  if (present) return present;
  const names = new Set<string>();
  for (const target of runtime.targets) {
    if (!target.isOriginal) continue;
    for (const {name} of target.sprite.costumes) names.add(name);
    for (const {name} of target.sprite.sounds) names.add(name);
  }
  known.set(runtime, names);
  queueMicrotask(() => known.delete(runtime));
  return names;
}
