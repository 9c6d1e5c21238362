import {styleSheet} from '../styles/style-sheet';
import {switchSetting, type Setting} from './setting';

interface Toggle {
  default: boolean;
  css: string;
}

/** Choices that hide or reshape parts of the editor by a style of their own. */
const toggles = {
  'square-stage-corners': {
    default: false,
    css: '[class*="stage_stage"],[class*="stage_green-flag-overlay-wrapper"]{border-radius:0!important}'
  },
  'hide-delete-button': {
    default: false,
    css:
      '[data-tabs]>:is(:nth-child(3),:nth-child(4)) [class*="delete-button_delete-button_"],' +
      '[class*="sprite-selector_sprite-wrapper_"] [class*="delete-button_delete-button_"]{display:none!important}'
  },
  'hide-extension-button': {
    default: false,
    css:
      '[data-extension-button]{display:none!important}' +
      '@media(min-width:901px){[data-palette-footer]{display:none!important}}'
  },
  'hide-backpack': {
    default: false,
    css: '[data-backpack-container],[class*="backpack_backpack-container"]{display:none!important}'
  },
  'unclip-palette': {
    default: true,
    // Only beside the palette: what is scrolled away above and below it stays hidden.
    css:
      ':is(.blocklyToolboxDiv:hover~.blocklyFlyout,.blocklyFlyout:not(.kq-flyoutClose):hover)' +
      '{overflow:visible!important;clip-path:inset(0 -100vw)}' +
      ':is(.blocklyToolboxDiv:hover~.blocklyFlyout,.blocklyFlyout:not(.kq-flyoutClose):hover) ' +
      '#blocklyBlockMenuClipRect{width:100000px}'
  }
} satisfies Record<string, Toggle>;
type AppearanceToggle = keyof typeof toggles;

const ids = Object.keys(toggles) as AppearanceToggle[];

export const appearanceToggles = Object.fromEntries(
  ids.map(id => [id, switchSetting(`vn:${id}`, toggles[id].default)])
) as Record<AppearanceToggle, Setting<boolean>>;

/** What was chosen in an earlier run takes effect with the page's start, and every change at once. */
export function applyStoredAppearance(): void {
  for (const id of ids) {
    show(id, appearanceToggles[id].get());
    appearanceToggles[id].subscribe(enabled => show(id, enabled));
  }
}

function show(id: AppearanceToggle, enabled: boolean): void {
  const elementId = `vn-appearance-${id}`;
  if (enabled) styleSheet(elementId, toggles[id].css);
  else document.getElementById(elementId)?.remove();
}
