/*
 * Builds the HTML page that plays a project, as a list of parts that the caller joins and encodes.
 * Images are read through the adapter and set into the page as data addresses; texts are escaped
 * and colours checked on their way in. The scripts come from the caller, partly as functions that
 * are called when their place in the list is reached. Their order in the page is the order in
 * which they run, and the later ones rely on names of the earlier.
 */
import {xmlEscape} from '../../common/xml-escape';
import {addresses} from '../../ui/desktop/brand';
import type {PackagerOptions} from '../options';
import type {PackagerAdapter} from './adapter';
import {LAUNCH_FLAG} from './control-icons';
import type {PagePart} from './encode-page';
import {writeStyle} from './page-style';
import {colorOr, imageAddress, numberOr} from './page-values';

export interface PageContent {
  /** In the page itself, or null: then it stands beside it. */
  runtime: string | null;
  startScript: () => Promise<string>;
  /**
   * Called after the start script is finished. It returns parts instead of one string, since an
   * embedded project can be large.
   */
  projectData: () => PagePart[];
  runScript: string;
}

/** The page that plays a project. What has to be read or fetched is, one thing after the other. */
export async function writePage(
  options: PackagerOptions,
  adapter: PackagerAdapter,
  {runtime, startScript, projectData, runScript}: PageContent
): Promise<PagePart[]> {
  const {app, loadingScreen, custom} = options;
  const read = async (image: File, label: string): Promise<string> =>
    imageAddress(await adapter.readAsURL(image, label));
  // In 'stretch' mode the image becomes a background in the stylesheet, in other modes an `<img>`
  // element. The two conditions exclude each other, so it is read once at most.
  const isStretched = loadingScreen.imageMode === 'stretch';
  const stretchedImage =
    loadingScreen.image && isStretched ? await read(loadingScreen.image, 'stretched loading screen') : null;
  const style = writeStyle(options, {stretchedImage, cursor: await generateCursor(options, read)});
  const icon = app.icon ? `<link rel="icon" href="${await read(app.icon, 'app icon')}">` : '';
  const image =
    loadingScreen.image && !isStretched
      ? `<div class="loading-image"><img src="${await read(loadingScreen.image, 'loading-screen')}" alt=""></div>`
      : '';
  // The player must come first, because the start script creates `Scaffolding.Scaffolding`. The
  // start script defines `handleError`, which the custom script's catch block needs, and the run
  // script comes last because it calls `getProjectData`.
  return [
    `<!DOCTYPE html>
<!-- Created with ${addresses.packager || addresses.website || 'Ovelt Packager'} -->
<html>
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1.0, maximum-scale=1.0, user-scalable=no">
  <!-- This policy only loosens what the surroundings of packaged projects forbid. It does not make the page safer. -->
  <meta http-equiv="Content-Security-Policy" content="${xmlEscape(options.csp)}">
  <title>${xmlEscape(app.windowTitle)}</title>
  <style>${style}</style>
  <meta name="theme-color" content="${colorOr('#000000', options.appearance.background)}">
  ${icon}
</head>
<body>
  <div id="app"></div>

  <div id="launch" class="screen" hidden title="Click to start" role="button" tabindex="0">
    <div class="green-flag">${LAUNCH_FLAG}</div>
  </div>

  <div id="loading" class="screen">
    <noscript>Enable JavaScript</noscript>
    ${loadingScreen.text ? `<h1 class="loading-text">${xmlEscape(loadingScreen.text)}</h1>` : ''}
    ${image}
    ${loadingScreen.progressBar ? '<div class="progress-bar-outer"><div class="progress-bar-inner" id="loading-inner"></div></div>' : ''}
  </div>

  <div id="error" class="screen" hidden>
    <h1>Error</h1>
    <details>
      <summary id="error-message"></summary>
      <p id="error-stack"></p>
    </details>
  </div>

  `,
    ...(runtime === null ? ['<script src="script.js"></script>'] : ['<script>', runtime, '</script>']),
    `\n  <script>${await startScript()}</script>\n`,
    custom.js
      ? `  <script>\n    try {\n${custom.js}\n    } catch (e) {\n      handleError(e);\n    }\n  </script>\n`
      : '',
    ...projectData(),
    `  <script>${runScript}</script>
</body>
</html>
`
  ];
}

export async function generateCursor(
  {cursor: {type, custom, center}}: PackagerOptions,
  read: (image: File, label: string) => Promise<string>
): Promise<string> {
  // Without a custom image, 'none' hides the cursor, and other types leave it to the browser.
  if (type !== 'custom') return type === 'none' ? 'none' : 'auto';
  if (!custom) return 'auto';
  // A centre of x 8 and y 4 gives `url(…) 8 4, auto`. An emptied coordinate counts as 0, and CSS
  // demands the keyword after the image.
  return `url(${await read(custom, 'custom cursor')}) ${numberOr(0, center.x)} ${numberOr(0, center.y)}, auto`;
}
