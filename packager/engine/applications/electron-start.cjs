// Starts a packaged project as a program of its own. `application.json` has its settings.
'use strict';
const {mkdirSync, readFileSync} = require('node:fs');
const {readFile} = require('node:fs/promises');
const {extname, join, normalize, sep} = require('node:path');
const {app, BrowserWindow, dialog, Menu, protocol, shell} = require('electron');

const settings = JSON.parse(readFileSync(join(__dirname, 'application.json'), 'utf8'));
const site = join(__dirname, 'site');
/** The page asks for files of its own, which pages of files may not. */
const ORIGIN = 'packaged-project://site';
const types = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png'
};

// Where the project keeps its data, whatever the file of the program is called.
app.setName(settings.packageName);
const data = join(app.getPath('appData'), settings.packageName);
// The path of a folder that is not there is refused.
mkdirSync(data, {recursive: true});
app.setPath('userData', data);
protocol.registerSchemesAsPrivileged([
  {
    scheme: ORIGIN.split(':')[0],
    privileges: {standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true}
  }
]);

async function answer({url}) {
  const path = normalize(join(site, decodeURIComponent(new URL(url).pathname)));
  if (!path.startsWith(site + sep)) return new Response(null, {status: 404});
  try {
    const headers = {'content-type': types[extname(path).toLowerCase()] ?? 'application/octet-stream'};
    return new Response(await readFile(path), {headers});
  } catch {
    return new Response(null, {status: 404});
  }
}

/** Links open in the system's browser or mail program. Nothing else leaves the page. */
function openOutside(url) {
  if (URL.canParse(url) && /^(https?|mailto):$/.test(new URL(url).protocol)) void shell.openExternal(url);
}

/** Answers whether the program goes on. */
async function startSteamworks() {
  const {steamworks} = settings;
  if (!steamworks) return true;
  try {
    require('./steamworks.js').init(Number(steamworks.appId));
  } catch (error) {
    const message = `Steam is not available: ${error.message.split('\n')[0]}`;
    if (steamworks.onError === 'error') dialog.showErrorBox(settings.title, message);
    if (steamworks.onError === 'warning')
      await dialog.showMessageBox({type: 'warning', title: settings.title, message});
    return steamworks.onError !== 'error';
  }
  return true;
}

function pressEscape(window) {
  const leaves = settings.escapeBehavior.startsWith('unfullscreen');
  const exits = settings.escapeBehavior === 'exit-only' || settings.escapeBehavior === 'unfullscreen-or-exit';
  if (leaves && window.isFullScreen()) window.setFullScreen(false);
  else if (exits) app.quit();
}

/** What nobody has to be asked about. */
const harmless = [
  'fullscreen',
  'pointerLock',
  'keyboardLock',
  'clipboard-sanitized-write',
  'midi',
  'persistent-storage',
  'speaker-selection',
  'window-management'
];
const questions = {
  camera: ['wants to use your camera.', '想要使用你的摄像头。'],
  microphone: ['wants to use your microphone.', '想要使用你的麦克风。'],
  'clipboard-read': ['wants to read your clipboard.', '想要读取你的剪贴板。'],
  geolocation: ['wants to know where you are.', '想要获取你的位置。'],
  notifications: ['wants to show notifications.', '想要显示通知。']
};

/** The runtime itself would allow everything. Each question is asked once in a run of the program. */
function guardDevices(window) {
  const {session} = window.webContents;
  const answers = new Map();
  const allowed = new Set(harmless);
  const nameOf = type => (type === 'video' ? 'camera' : 'microphone');
  const ask = async name => {
    if (!(settings.devices[name] ?? settings.devices.others)) return false;
    const language = app.getLocale().startsWith('zh') ? 1 : 0;
    const question = questions[name] ?? [`wants to use "${name}".`, `想要使用“${name}”。`];
    const {response} = await dialog.showMessageBox(window, {
      type: 'question',
      title: settings.title,
      message: `${settings.title} ${question[language]}`,
      buttons: [
        ['Deny', 'Allow'],
        ['拒绝', '允许']
      ][language],
      defaultId: 0,
      cancelId: 0,
      noLink: true
    });
    if (response === 1) allowed.add(name);
    return response === 1;
  };
  session.setPermissionRequestHandler(async (_, permission, answer, {mediaTypes = []}) => {
    const names = permission === 'media' && mediaTypes.length ? mediaTypes.map(nameOf) : [permission];
    for (const name of names) {
      if (!answers.has(name)) answers.set(name, allowed.has(name) || ask(name));
      if (!(await answers.get(name))) return answer(false);
    }
    answer(true);
  });
  session.setPermissionCheckHandler((_, permission, origin, {mediaType}) =>
    allowed.has(permission === 'media' ? nameOf(mediaType) : permission)
  );
}

function openWindow() {
  const window = new BrowserWindow({
    width: settings.width,
    height: settings.height,
    useContentSize: true,
    title: settings.title,
    icon: join(__dirname, 'icon.png'),
    backgroundColor: settings.background,
    frame: settings.windowControls !== 'frameless',
    // On macOS, false would take the way into full screen from the window.
    ...(settings.windowMode === 'fullscreen' && {fullscreen: true}),
    show: settings.windowMode !== 'maximize',
    webPreferences: {sandbox: true, contextIsolation: true, nodeIntegration: false, backgroundThrottling: false}
  });
  guardDevices(window);
  if (settings.windowMode === 'maximize') {
    window.maximize();
    // Without this, the keys would not reach the game until somebody clicks on it.
    window.show();
  }
  window.webContents.setWindowOpenHandler(({url}) => {
    openOutside(url);
    return {action: 'deny'};
  });
  window.webContents.on('will-navigate', event => {
    if (event.url.startsWith(`${ORIGIN}/`)) return;
    event.preventDefault();
    openOutside(event.url);
  });
  window.webContents.on('before-input-event', (_, {type, key}) => {
    if (type === 'keyDown' && key === 'Escape') pressEscape(window);
  });
  window.on('page-title-updated', event => event.preventDefault());
  void window.loadURL(`${ORIGIN}/index.html`);
}

app.on('window-all-closed', () => app.quit());
app.whenReady().then(async () => {
  protocol.handle(ORIGIN.split(':')[0], answer);
  // macOS has no keys for copying and closing without a menu.
  const roles = ['appMenu', 'editMenu', 'windowMenu'].map(role => ({role}));
  Menu.setApplicationMenu(process.platform === 'darwin' ? Menu.buildFromTemplate(roles) : null);
  if (await startSteamworks()) openWindow();
  else app.quit();
});
