/** Names of any number, which are only asked for one by one. */
export type Lookup<T> = Pick<ReadonlyMap<string, T>, 'get' | 'has'>;

/**
 * What a target has itself hides what it shares with others. Nothing is copied: a game can have hundreds of sprites, and
 * each sees what all of them share.
 */
export function inFront<T>(own: Lookup<T>, shared: Lookup<T> | undefined): Lookup<T> {
  return {
    get: name => own.get(name) ?? shared?.get(name),
    has: name => own.has(name) || Boolean(shared?.has(name))
  };
}
