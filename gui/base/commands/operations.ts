import type {Command} from './command';

type Operation = () => unknown;
export interface SaveWishes {
  /** Only a failure tells the user anything. */
  isQuiet?: boolean;
}

/** What components of the editor do for commands, wherever those are given. */
export interface Operations {
  newProject: Operation;
  openNewWindow: Operation;
  loadFromComputer: Operation;
  /** Into the file that the project came from, or else where the user says. Answers whether it has succeeded. */
  saveSmart(wishes?: SaveWishes): Promise<boolean>;
  /** Into a file that the user chooses, and from then on into that one. */
  saveProjectAsCopy: Operation;
  saveToComputer: Operation;
  /** Those three are for pages that keep projects on a server. */
  saveNow: Operation;
  createCopy: Operation;
  remix: Operation;
  openPackager: Operation;
  /** At one addon, or at the top. */
  openAddonSettings(addonId?: string): unknown;
  toggleBackpack: Operation;
  openSpotlight: Operation;
  setFullScreen: Operation;
  /** Shows the project as text in the Code tab, or its blocks again. */
  togglePlinkenMode: Operation;
}
export type OperationName = keyof Operations;

const given = new Map<string, Operation[]>();

/** Offers operations until the returned function is called. The first one of a name stays while it is there. */
export function updateCallbacks(operations: Partial<Operations>): () => void {
  const entries = Object.entries(operations).filter(([, operation]) => operation);
  for (const [name, operation] of entries) given.set(name, [...(given.get(name) ?? []), operation]);
  return () => {
    for (const [name, operation] of entries) {
      given.set(
        name,
        given.get(name)!.filter(other => other !== operation)
      );
    }
  };
}

export const operationOf = <N extends OperationName>(name: N): Operations[N] | undefined =>
  given.get(name)?.[0] as Operations[N] | undefined;

/** A command that a component carries out; it is offered while that is there. */
export const byOperation = (name: OperationName): Pick<Command, 'isOffered' | 'run'> => ({
  isOffered: () => operationOf(name) !== undefined,
  run: () => operationOf(name)?.()
});
