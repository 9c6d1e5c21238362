/** The package has no types for this module of its own. */
declare module 'monaco-editor/languages/features/json/tokenization' {
  import type {languages} from 'monaco-editor/editor/editor.api';
  export function createTokenizationSupport(hasComments: boolean): languages.TokensProvider;
}
