/*
 * Declares an addon for the editor that limits the code area zoom and can hide its zoom buttons.
 * The percentages and the animation speed are marked dynamic; autohide is not, and it decides
 * whether the stylesheet applies and the speed is offered. The chosen speed also becomes the CSS
 * variable `duration` through a map, so 'short' gives 0.2s.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * `as const` keeps 'integer' a literal type, by which the `satisfies` check below can tell the
 * kind of setting.
 */
const percent = (id: string, name: string, value: number, [min, max]: [number, number]) =>
  ({id, name, type: 'integer', default: value, min, max, dynamic: true}) as const;

export default {
  name: 'Customizable code area zoom',
  description:
    'Choose how far the code area zooms, how fast, and where it starts; hide its zoom buttons until they are needed.',
  tags: [],
  settings: [
    percent('maxZoom', 'Maximum Zoom (100-500%)', 300, [100, 500]),
    percent('minZoom', 'Minimum Zoom (1-100%)', 30, [1, 100]),
    percent('startZoom', 'Start Zoom (50-500%)', 68, [50, 500]),
    percent('zoomSpeed', 'Zoom Speed (50-200%)', 100, [50, 200]),
    {id: 'autohide', name: 'Autohide Zoom Controls', type: 'boolean', default: false},
    {
      id: 'speed',
      name: 'Autohide Animation Speed',
      type: 'select',
      default: 'default',
      potentialValues: [
        {id: 'none', name: 'Instant'},
        {id: 'short', name: 'Quick'},
        {id: 'default', name: 'Default'},
        {id: 'long', name: 'Slow'}
      ],
      dynamic: true,
      if: {settings: {autohide: true}}
    }
  ],
  customCssVariables: [
    {
      name: 'duration',
      value: {
        type: 'map',
        source: {type: 'settingValue', settingId: 'speed'},
        options: {none: '0s', short: '0.2s', default: '0.3s', long: '0.5s'}
      }
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css', if: {settings: {autohide: true}}}],
  editorOnly: true
} satisfies AddonManifest;
