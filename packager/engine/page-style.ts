/*
 * Writes the stylesheet of the packaged page as one string, filled with the colours, the cursor
 * and the custom CSS of the options. Colours go through `colorOr` or `accentOf`, which put a
 * default in place of a value that does not have the form of a colour. The cursor and the
 * stretched image come from the caller as finished CSS values and addresses. IDs and class names
 * must agree with those in the page template and on the buttons of the start script.
 */
import {ACCENT_COLOR, type PackagerOptions} from '../options';
import {colorOr} from './page-values';

interface StyleValues {
  /** The value of the stage's cursor. */
  cursor: string;
  /** Address of the image that fills the loading screen. */
  stretchedImage: string | null;
}

/** The page around the player. Class names that begin with "sc-" are those of the player's stage and monitors. */
export function writeStyle(options: PackagerOptions, {cursor, stretchedImage}: StyleValues): string {
  // The custom CSS is put in last, so at equal specificity its rules win over the ones above it.
  // It is inserted as it stands, without the checks that the colours get.
  const {appearance, monitors, custom} = options;
  // ' #123456 ' is trimmed and used, while 'red; margin: 0' does not match the pattern and gives
  // black.
  const background = colorOr('#000000', appearance.background);
  const foreground = colorOr('#ffffff', appearance.foreground);
  // Hover and active states append digits to this value: '#336699' becomes '#33669926', about 15%
  // opaque (38 of 255), and '#33669959', about 35% (89 of 255).
  const accent = accentOf(options);
  // Used twice below: plain for list rows, and mixed with 25% black for the row being edited.
  const listColor = colorOr('#fc662c', monitors.listColor);
  // The `[hidden]` rule needs its `!important`: `.screen` sets `display: flex`, which would
  // otherwise keep the launch and error screens visible although they carry the attribute.
  // `#launch` outranks `.screen` by its ID, so its translucent black replaces the page's
  // background and the stage shows through. A stretched image sets no background colour, so the
  // one from `.screen` fills what 'contain' leaves free.
  return `
    body {
      color: ${foreground};
      font-family: sans-serif;
      overflow: hidden;
      margin: 0;
      padding: 0;
    }
    :root, body.is-fullscreen {
      background-color: ${background};
    }
    [hidden] {
      display: none !important;
    }
    h1 {
      font-weight: normal;
    }
    a {
      color: inherit;
      text-decoration: underline;
      cursor: pointer;
    }

    #app, #loading, #error, #launch {
      position: absolute;
      top: 0;
      left: 0;
      width: 100%;
      height: 100%;
    }
    .screen {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      text-align: center;
      cursor: default;
      user-select: none;
      -webkit-user-select: none;
      background-color: ${background};
    }
    #launch {
      background-color: rgba(0, 0, 0, 0.7);
      cursor: pointer;
      outline: none;
    }
    .green-flag {
      width: 80px;
      height: 80px;
      padding: 16px;
      border-radius: 100%;
      background: rgba(255, 255, 255, 0.75);
      border: 3px solid hsla(0, 100%, 100%, 1);
      display: flex;
      justify-content: center;
      align-items: center;
      box-sizing: border-box;
    }
    #launch:focus-visible .green-flag {
      outline: 3px solid ${accent};
    }
    ${
      stretchedImage
        ? `#loading {
      background-image: url(${stretchedImage});
      background-repeat: no-repeat;
      background-size: contain;
      background-position: center;
    }`
        : ''
    }
    .progress-bar-outer {
      border: 1px solid currentColor;
      height: 10px;
      width: 200px;
      max-width: 200px;
      flex-shrink: 0;
    }
    .progress-bar-inner {
      height: 100%;
      width: 0;
      background-color: currentColor;
    }
    .loading-text, noscript {
      font-weight: normal;
      font-size: 36px;
      margin: 0 0 16px;
      flex-shrink: 0;
    }
    .loading-image {
      margin: 0 0 16px;
      max-width: 100%;
      min-height: 0;
      flex-shrink: 1;
      overflow: hidden;
      display: flex;
      justify-content: center;
    }
    .loading-image img {
      max-width: 100%;
      max-height: 100%;
      object-fit: contain;
    }
    #error-message, #error-stack {
      font-family: monospace;
      max-width: 600px;
      white-space: pre-wrap;
      overflow-wrap: anywhere;
      user-select: text;
      -webkit-user-select: text;
    }
    #error-stack {
      text-align: left;
      max-height: 200px;
      overflow: auto;
    }

    .control-button {
      width: 2rem;
      height: 2rem;
      padding: 0.375rem;
      margin: 0.5rem 0;
      box-sizing: border-box;
      user-select: none;
      -webkit-user-select: none;
      cursor: pointer;
      border: 0;
      border-radius: 4px;
    }
    .control-button-highlight:hover {
      background: ${accent}26;
    }
    .control-button-highlight.active {
      background: ${accent}59;
    }
    .fullscreen-button {
      background: white;
    }
    .standalone-fullscreen-button {
      position: absolute;
      top: 0;
      right: 0;
      background-color: rgba(0, 0, 0, 0.5);
      border-radius: 0 0 0 4px;
      padding: 4px;
      cursor: pointer;
    }

    .sc-canvas {
      cursor: ${cursor};
    }
    .sc-monitor-root[data-opcode^="data_"] .sc-monitor-value-color {
      background-color: ${colorOr('#ff8c1a', monitors.variableColor)};
    }
    .sc-monitor-row-value-outer {
      background-color: ${listColor};
    }
    .sc-monitor-row-value-editing .sc-monitor-row-value-outer {
      background-color: color-mix(in srgb, ${listColor}, black 25%);
    }
    ${custom.css}
  `;
}

/** Two digits of opacity are added to it, so it must have six. */
export const accentOf = ({appearance: {accent}}: PackagerOptions): string =>
  /^#[\da-f]{6}$/i.test(accent) ? accent : ACCENT_COLOR;
