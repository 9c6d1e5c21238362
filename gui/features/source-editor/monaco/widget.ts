/*
 * Puts the code editor together from single parts of Monaco: the imports without names register
 * features and languages by being run, and what is not imported here is not registered by this
 * module. It also sets up the worker and the colours of JSON. loadMonaco imports it on demand, so
 * a plain import of it elsewhere would bring the editor into the first load of the page.
 */
import '@fontsource/jetbrains-mono/400.css';
import 'monaco-editor/features/bracketMatching/register';
import 'monaco-editor/features/caretOperations/register';
import 'monaco-editor/features/clipboard/register';
import 'monaco-editor/features/codeEditor/register';
import 'monaco-editor/features/codelens/register';
import 'monaco-editor/features/codicon/register';
import 'monaco-editor/features/comment/register';
import 'monaco-editor/features/contextmenu/register';
import 'monaco-editor/features/cursorUndo/register';
import 'monaco-editor/features/diffEditor/register';
import 'monaco-editor/features/dnd/register';
import 'monaco-editor/features/folding/register';
import 'monaco-editor/features/gotoLine/register';
import 'monaco-editor/features/indentation/register';
import 'monaco-editor/features/lineSelection/register';
import 'monaco-editor/features/linesOperations/register';
import 'monaco-editor/features/multicursor/register';
import 'monaco-editor/features/readOnlyMessage/register';
import 'monaco-editor/features/smartSelect/register';
import 'monaco-editor/features/wordOperations/register';
import 'monaco-editor/languages/definitions/css/register';
import 'monaco-editor/languages/definitions/html/register';
import 'monaco-editor/languages/definitions/javascript/register';
import 'monaco-editor/languages/definitions/markdown/register';
import 'monaco-editor/languages/definitions/xml/register';
import {editor, KeyCode, KeyMod, languages} from 'monaco-editor/editor/editor.api';
// The whole module of JSON brings a worker of its own only to colour it as well.
import {createTokenizationSupport} from 'monaco-editor/languages/features/json/tokenization';

/**
 * Callers take these from here, and so get the editor together with the features registered above.
 */
export {editor, languages};
export {KeyCode, KeyMod, Range, Selection, Uri} from 'monaco-editor/editor/editor.api';

// Monaco asks this for its workers, so it has to be set before the first editor is made. The same
// worker serves whatever label is asked for.
self.MonacoEnvironment = {getWorker: () => new Worker(new URL('./worker.ts', import.meta.url), {type: 'module'})};

// The language must be known by its id before colours can be attached to it.
languages.register({id: 'json', extensions: ['.json'], mimetypes: ['application/json']});
// With true, comments within JSON are coloured as such too.
languages.setTokensProvider('json', createTokenizationSupport(true));

// Another field of the page searches the text.
editor.addKeybindingRule({keybinding: KeyMod.CtrlCmd | KeyCode.KeyF, command: null});
