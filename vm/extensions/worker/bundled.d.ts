/**
 * Types each import that ends in `?bundled` as text.
 */
declare module '*?bundled' {
  const source: string;
  export default source;
}
