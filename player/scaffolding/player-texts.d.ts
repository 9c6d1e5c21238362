declare module 'player-texts' {
  /** By the ids of the messages that stand in this folder. */
  const texts: Record<string, string>;
  export default texts;
}
