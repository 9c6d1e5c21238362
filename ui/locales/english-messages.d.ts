/**
 * Gives the `english-messages` module its type: texts by message id.
 */
declare module 'english-messages' {
  const messages: Readonly<Record<string, string>>;
  export default messages;
}
