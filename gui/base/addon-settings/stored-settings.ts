export const VERSION = 5;

type Stored = Record<string, any>;

/** For documents of earlier versions, by the first version that needs the change no more. */
const steps: Array<[version: number, change: (stored: Stored) => void]> = [
  [
    2,
    stored => {
      if (stored['zp-project-info']?.enabled) stored['block-count'] = {enabled: true};
      const customization = stored['zp-interface-customization'];
      if (customization?.enabled && customization.removeBackpack) stored['zp-remove-backpack'] = {enabled: true};
    }
  ],
  [
    3,
    stored => {
      const flyout = stored['hide-flyout'];
      if (flyout?.enabled && !flyout.toggle) flyout.toggle = 'hover';
    }
  ],
  [
    4,
    stored => {
      if (stored['editor-devtools']?.enabled !== false) return;
      stored['find-bar'] = {enabled: false};
      stored['middle-click-popup'] = {enabled: false};
    }
  ],
  [
    5,
    ({fullscreen}) => {
      if (fullscreen?.hideToolbar) fullscreen.toolbar = fullscreen.hoverToolbar === false ? 'hide' : 'hover';
    }
  ]
];

/** The stored settings of all addons in today's form. A document without a version has it already. */
export function migrate(stored: Stored): Stored {
  for (const [version, change] of steps) {
    if (stored._ && stored._ < version) change(stored);
  }
  return stored;
}
