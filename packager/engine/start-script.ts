/*
 * Writes the page's own scripts: one that creates the player with all settings and buttons, and
 * one that loads the project and starts it. Options are turned into JavaScript literals while the
 * text is put together, so the page no longer needs the options themselves. The first script also
 * supplies the helpers for errors and progress, and publishes `scaffolding` and `vm` for the
 * scripts that follow. The second waits for `getProjectData`, which the project-data script
 * defines in between.
 */
import {DEFAULT_OPTIONS, stageSize, type PackagerOptions} from '../options';
import {connectCloudVariables} from './cloud-providers';
import {enterFullScreen, GREEN_FLAG, leaveFullScreen, PAUSE, RESUME, STOP_ALL} from './control-icons';
import {accentOf} from './page-style';
import {colorOr, literal, numberOr} from './page-values';

/** Creates the player and gives it all settings. The page's later scripts use the names of its first lines. */
export function writeStartScript(
  options: PackagerOptions,
  extensionURLs: string[],
  addonOptions: unknown,
  refusedExtensions: string[]
): string {
  const defaults = DEFAULT_OPTIONS();
  // Gives the setting as a literal. An emptied field holds null and would reach the player as
  // such, so the default of the same key takes its place.
  const number = (key: 'framerate' | 'maxClones' | 'maxTextureDimension'): string =>
    literal(numberOr(defaults[key], options[key]));
  const {stageWidth, stageHeight} = stageSize(options);
  const {fencing, miscLimits} = options;
  // The guard lets the page run with a player that lacks the method: `call('vm', 'setFramerate',
  // '30')` gives `if (vm.setFramerate) vm.setFramerate(30);`. `value` is inserted as code, so
  // callers must have made a literal of it.
  const call = (owner: string, operation: string, value: string): string =>
    `if (${owner}.${operation}) ${owner}.${operation}(${value});`;
  // The helpers stand outside the `try`, where later scripts can reach them; `scaffolding` and
  // `vm` are constants inside it and need the assignments to `window`. `handleError` shows the
  // first error only, and later ones go to the console. Cloud variables have a `try` of their own,
  // so a failure there does not stop the player. Each '#' in the username becomes a random digit
  // whenever the page opens: 'player##' may become 'player47'. The promises for extensions fulfil
  // even when loading fails, with `ok: false` and the error's text.
  return removeExtraBlankLines(`
const appElement = document.getElementById('app');
const launchScreen = document.getElementById('launch');
const loadingScreen = document.getElementById('loading');
const loadingInner = document.getElementById('loading-inner');
const errorScreen = document.getElementById('error');
const errorScreenMessage = document.getElementById('error-message');
const errorScreenStack = document.getElementById('error-stack');

const handleError = (error) => {
  console.error(error);
  if (!errorScreen.hidden) return;
  errorScreen.hidden = false;
  errorScreenMessage.textContent = String(error);
  errorScreenStack.textContent = ((error && error.stack) || 'no stack') + '\\nUser agent: ' + navigator.userAgent;
};
const setProgress = (progress) => {
  if (loadingInner) loadingInner.style.width = progress * 100 + '%';
};
const interpolate = (a, b, t) => a + t * (b - a);

try {
  setProgress(0.1);

  const scaffolding = new Scaffolding.Scaffolding();
  scaffolding.width = ${literal(stageWidth)};
  scaffolding.height = ${literal(stageHeight)};
  scaffolding.resizeMode = ${literal(options.resizeMode)};
  scaffolding.editableLists = ${literal(options.monitors.editableLists)};
  scaffolding.usePackagedRuntime = ${literal(options.packagedRuntime)};
  scaffolding.setup();
  scaffolding.appendTo(appElement);

  const vm = scaffolding.vm;
  window.scaffolding = scaffolding;
  window.vm = vm;
  window.Scratch = {
    vm,
    renderer: vm.renderer,
    audioEngine: vm.runtime.audioEngine,
    bitmapAdapter: vm.runtime.v2BitmapAdapter,
    videoProvider: vm.runtime.ioDevices.video.provider
  };

  scaffolding.setUsername(${literal(options.username)}.replace(/#/g, () => Math.floor(Math.random() * 10)));
  scaffolding.setAccentColor(${literal(accentOf(options))});

  try {
    ${connectCloudVariables(options)}
  } catch (error) {
    console.error(error);
  }

  ${addControls(options)}

  vm.setTurboMode(${literal(options.turbo)});
  ${call('vm', 'setInterpolation', literal(options.interpolation))}
  ${call('vm', 'setFramerate', number('framerate'))}
  ${call('vm.renderer', 'setUseHighQualityRender', literal(options.highQualityPen))}
  ${call('vm', 'setRuntimeOptions', `{fencing: ${literal(fencing)}, miscLimits: ${literal(miscLimits)}, maxClones: ${number('maxClones')}}`)}
  ${call('vm', 'setCompilerOptions', `{enabled: ${literal(options.compiler.enabled)}, warpTimer: ${literal(options.compiler.warpTimer)}}`)}
  ${call('vm.renderer', 'setMaxTextureDimension', number('maxTextureDimension'))}

  if (typeof ScaffoldingAddons !== 'undefined') ScaffoldingAddons.run(scaffolding, ${literal(addonOptions)});

  const refusedExtensions = ${literal(refusedExtensions.filter(url => !options.extensions.includes(url)))};
  scaffolding.setExtensionSecurityManager({
    getSandboxMode: () => 'unsandboxed',
    canLoadExtensionFromProject: (url) => !refusedExtensions.includes(url)
  });
  window.__OVELT_EXTENSION_LOADS__ = ${literal(extensionURLs)}.map((url) =>
    vm.extensionManager.loadExtensionURL(url).then(
      () => ({url, ok: true}),
      (error) => ({url, ok: false, error: String((error && error.message) || error)})
    )
  );

  ${
    options.closeWhenStopped
      ? `vm.runtime.on('PROJECT_RUN_STOP', () => {
    if (!vm.isPaused || !vm.isPaused()) window.close();
  });`
      : ''
  }

  ${options.target.startsWith('nwjs-') ? NWJS_WINDOW : ''}
} catch (error) {
  handleError(error);
}
`);
}

/** Links and new windows open in the system's browser. */
const NWJS_WINDOW = `if (typeof nw !== 'undefined') {
    const nwWindow = nw.Window.get();
    const openOutside = (frame, url, policy) => {
      policy.ignore();
      nw.Shell.openExternal(url);
    };
    nwWindow.on('new-win-policy', openOutside);
    nwWindow.on('navigation', openOutside);
    document.addEventListener('keyup', (event) => {
      if (event.key === 'Escape' && document.fullscreenElement) document.exitFullscreen();
    });
  }`;

/**
 * Returns the code for the enabled buttons, or an empty string if there are none. Each button gets
 * a block of its own, which keeps names such as `isPaused` and `update` out of the surrounding
 * script.
 */
function addControls({controls, appearance}: PackagerOptions): string {
  const {greenFlag, pause, stopAll, fullscreen} = controls;
  // Decides the look and place of the full screen button: in the player's bar beside the others,
  // or alone in the corner of the page.
  const isInBar = greenFlag.enabled || stopAll.enabled;
  // `name` becomes a variable in the written code, so it must be a valid identifier. The lines
  // that follow the button in its block refer to it.
  const button = (name: string, className: string, icon: string, label: string): string => `
    const ${name} = document.createElement('img');
    ${name}.className = ${literal(className)};
    ${name}.src = ${literal(icon)};
    ${name}.alt = ${name}.title = ${literal(label)};
    ${name}.draggable = false;`;
  const parts: string[] = [];
  if (greenFlag.enabled) {
    // The highlight follows the project's own start and stop events instead of the click, so it is
    // also right when the project starts or ends by other means.
    parts.push(`{${button('flag', 'control-button control-button-highlight green-flag-button', GREEN_FLAG, 'Go')}
    flag.addEventListener('click', () => scaffolding.greenFlag());
    scaffolding.addEventListener('PROJECT_RUN_START', () => flag.classList.add('active'));
    scaffolding.addEventListener('PROJECT_RUN_STOP', () => flag.classList.remove('active'));
    scaffolding.addControlButton({element: flag, where: 'top-left'});
  }`);
  }
  if (pause.enabled) {
    // A click only asks the player for the change. Icon, label and `isPaused` wait for 'P4_PAUSE',
    // so a pause that comes from elsewhere is shown as well.
    parts.push(`{${button('pause', 'control-button control-button-highlight pause-button', PAUSE, 'Pause')}
    let isPaused = false;
    pause.addEventListener('click', () => vm.setPaused(!isPaused));
    vm.on('P4_PAUSE', (paused) => {
      isPaused = paused;
      pause.src = paused ? ${literal(RESUME)} : ${literal(PAUSE)};
      pause.alt = pause.title = paused ? 'Resume' : 'Pause';
    });
    scaffolding.addControlButton({element: pause, where: 'top-left'});
  }`);
  }
  if (stopAll.enabled) {
    parts.push(`{${button('stop', 'control-button control-button-highlight stop-all-button', STOP_ALL, 'Stop')}
    stop.addEventListener('click', () => scaffolding.stopAll());
    scaffolding.addControlButton({element: stop, where: 'top-left'});
  }`);
  }
  if (fullscreen.enabled) {
    // In the bar the button has a white background and needs a dark icon. Alone it lies on
    // translucent black and takes the page's text colour.
    const color = isInBar ? '#575E75' : colorOr('#ffffff', appearance.foreground);
    const className = isInBar ? 'control-button fullscreen-button' : 'standalone-fullscreen-button';
    // Where the browser does not offer full screen, no button is made. The chosen method loses its
    // object when picked with `||`, hence `.call`. `update` runs once for the first state and then
    // on the browser's events, so leaving with Escape also changes the icon. It also sets
    // `is-fullscreen`, which gives the body the page's background.
    parts.push(`if (document.fullscreenEnabled || document.webkitFullscreenEnabled) {${button('fullscreen', className, enterFullScreen(color), 'Full screen')}
    const isFullScreen = () => Boolean(document.fullscreenElement || document.webkitFullscreenElement);
    fullscreen.addEventListener('click', () => {
      if (isFullScreen()) (document.exitFullscreen || document.webkitExitFullscreen).call(document);
      else (document.body.requestFullscreen || document.body.webkitRequestFullscreen).call(document.body);
    });
    const update = () => {
      document.body.classList.toggle('is-fullscreen', isFullScreen());
      fullscreen.src = isFullScreen() ? ${literal(leaveFullScreen(color))} : ${literal(enterFullScreen(color))};
    };
    update();
    document.addEventListener('fullscreenchange', update);
    document.addEventListener('webkitfullscreenchange', update);
    ${isInBar ? "scaffolding.addControlButton({element: fullscreen, where: 'top-right'});" : 'document.body.appendChild(fullscreen);'}
  }`);
  }
  return parts.join('\n  ');
}

/** What was left out leaves gaps. */
export function removeExtraBlankLines(script: string): string {
  // Keeps the first of several blank lines in a row: 'a', three blank lines and 'b' become 'a',
  // one blank line and 'b'. The comparison is with the unfiltered neighbour. Texts set in through
  // `literal` are not affected, because JSON writes their line breaks as escapes.
  const lines = script.split('\n');
  return lines
    .filter((line, i) => i === 0 || i === lines.length - 1 || line.trim() !== '' || lines[i - 1].trim() !== '')
    .join('\n');
}

/**
 * The loading screen goes only after the project has loaded, and a failure at any step before or
 * after reaches `handleError` through the final `catch`. Without autoplay, the launch screen waits
 * for a click, which counts once. It is a `div`, which does not turn keys into clicks by itself,
 * so Enter and Space are passed on as one. The focus lets these keys work without a click first.
 */
export function writeRunScript({autoplay}: PackagerOptions): string {
  return `
    const run = async () => {
      const projectData = await getProjectData();
      await scaffolding.loadProject(projectData);
      setProgress(1);
      loadingScreen.hidden = true;
      ${
        autoplay
          ? 'scaffolding.start();'
          : `launchScreen.hidden = false;
      launchScreen.addEventListener('click', () => {
        launchScreen.hidden = true;
        scaffolding.start();
      }, {once: true});
      launchScreen.addEventListener('keydown', (event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        launchScreen.click();
      });
      launchScreen.focus();`
      }
    };
    run().catch(handleError);
  `;
}
