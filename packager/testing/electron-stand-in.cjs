#!/usr/bin/env node
// Stands in for Electron's program: runs the start program of an application, and serves its page on this computer.
// What the application does is written to the output, a JSON record a line; the input takes {"key"}, {"open"},
// {"navigate"} and {"permission"}, as the user and the page would cause them.
'use strict';
/**
 * Answers `require('electron')` with an object that records calls, then loads the main script of
 * the package in `resources/app` beside it. What the application registers is kept in shared
 * variables: its protocol handler, the listeners of its page and its permission functions.
 * Standard input and a local HTTP server call these later. The module loader has to be patched
 * before the last line, because that line runs the application.
 */
const {existsSync, readFileSync} = require('node:fs');
const {createServer} = require('node:http');
const Module = require('node:module');
const {join} = require('node:path');

const tell = record => console.log(JSON.stringify(record));
/**
 * `userData` is missing until the application calls `setPath`; `whenReady` before that prints a
 * record without `data`.
 */
const paths = {appData: process.env.XDG_CONFIG_HOME};
const listeners = {};
let handler;

const page = {listeners: {}};
class BrowserWindow {
  #isFull;
  webContents = {
    session: {
      setPermissionRequestHandler: handle => (page.request = handle),
      setPermissionCheckHandler: check => (page.check = check)
    },
    // Registering does not ask anything yet. `page.open` keeps a function that puts one address to
    // the application's handler and reports the `action` it chose.
    setWindowOpenHandler: answer => (page.open = url => tell({window: answer({url}).action})),
    on: (name, listener) => (page.listeners[name] = listener)
  };

  constructor(options) {
    this.#isFull = options.fullscreen === true;
    tell({options});
  }
  on() {}
  maximize() {
    tell({maximized: true});
  }
  show() {
    tell({focused: true});
  }
  isFullScreen() {
    return this.#isFull;
  }
  setFullScreen(on) {
    this.#isFull = on;
    tell({fullscreen: on});
  }
  async loadURL(url) {
    const server = createServer(async (request, response) => {
      const answer = await handler({url: new URL(request.url, url).href});
      response.writeHead(answer.status, Object.fromEntries(answer.headers));
      response.end(Buffer.from(await answer.arrayBuffer()));
    });
    // Port 0 lets the system choose a free port, so the address can be told only once the server
    // listens.
    server.listen(0, 'localhost', () => tell({url: `http://localhost:${server.address().port}/index.html`}));
  }
}

const electron = {
  app: {
    setName() {},
    setPath(name, path) {
      // The application must have created the folder before it calls this.
      if (!existsSync(path)) throw new Error('Failed to set path');
      paths[name] = path;
    },
    getPath: name => paths[name],
    getLocale: () => 'en-US',
    on: (name, listener) => (listeners[name] = listener),
    whenReady: async () => tell({data: paths.userData}),
    quit() {
      tell({quit: true});
      process.exit();
    }
  },
  BrowserWindow,
  dialog: {
    showErrorBox: (title, text) => tell({error: text}),
    async showMessageBox(...values) {
      // The options are the last argument, whether or not a window comes before them.
      const {message, buttons = []} = values.at(-1);
      tell({warning: message});
      return {response: buttons.indexOf('Allow')};
    }
  },
  Menu: {setApplicationMenu() {}, buildFromTemplate: () => ({})},
  protocol: {registerSchemesAsPrivileged() {}, handle: (_, answer) => (handler = answer)},
  shell: {openExternal: async url => tell({outside: url})}
};
const load = Module._load;
Module._load = (name, ...more) => (name === 'electron' ? electron : load(name, ...more));

let input = '';
process.stdin.on('data', text => {
  // A chunk can end in the middle of a line. The part after the last line break stays in `input`
  // until the rest arrives: of `{"key":"a"}`, a break and `{"op`, the first record runs and `{"op`
  // waits.
  const lines = (input += text).split('\n');
  input = lines.pop();
  for (const {key, open, navigate, permission, mediaTypes} of lines.map(line => JSON.parse(line))) {
    if (key) page.listeners['before-input-event']({}, {type: 'keyDown', key});
    if (open) page.open(open);
    if (permission) {
      const [mediaType] = mediaTypes ?? [];
      const before = page.check(null, permission, '', {mediaType});
      page.request(null, permission, after => tell({permitted: [before, after]}), {mediaTypes});
    }
    if (navigate) page.listeners['will-navigate']({url: navigate, preventDefault: () => tell({stayed: true})});
  }
});

const folder = join(__dirname, 'resources/app');
require(join(folder, JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')).main));
