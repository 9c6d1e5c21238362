import type {PackagerOptions} from '../options';

type Value = string | number | boolean | File | null | readonly unknown[];

type PathsIn<Tree, Before extends string = ''> = {
  [Key in keyof Tree & string]: Tree[Key] extends Value
    ? `${Before}${Key}`
    : `${Before}${Key}` | PathsIn<Tree[Key], `${Before}${Key}.`>;
}[keyof Tree & string];

type At<Tree, Path extends string> = Path extends `${infer Key}.${infer Rest}`
  ? Key extends keyof Tree
    ? At<Tree[Key], Rest>
    : never
  : Path extends keyof Tree
    ? Tree[Path]
    : never;

/** Names a setting or a group of them: "turbo", "app.icon". */
export type OptionPath = PathsIn<PackagerOptions>;
export type OptionAt<Path extends string> = At<PackagerOptions, Path>;
/** The settings that hold values of a type. */
export type PathOf<Type> = {[Path in OptionPath]: OptionAt<Path> extends Type ? Path : never}[OptionPath];

export function getOption<Path extends OptionPath>(options: PackagerOptions, path: Path): OptionAt<Path> {
  return path.split('.').reduce((tree: any, key) => tree[key], options);
}

/** The same settings with another value at the path. */
export function withOption<Path extends OptionPath>(
  options: PackagerOptions,
  path: Path,
  value: OptionAt<Path>
): PackagerOptions {
  const put = (tree: any, [key, ...rest]: string[]): any => ({
    ...tree,
    [key]: rest.length ? put(tree[key], rest) : value
  });
  return put(options, path.split('.'));
}
