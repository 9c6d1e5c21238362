/** Ids of all addons in the order in which they are listed, started and exported. Those without a folder are still to come. */
export const catalogueOrder: readonly string[] = [
  'cat-blocks', 'dev-inspector', 'editor-devtools', 'jump-to-def', 'reorder-custom-inputs',
  'editor-searchable-dropdowns', 'data-category-tweaks-v2', 'block-palette-icons', 'hide-flyout', 'mediarecorder',
  'drag-drop', 'canvas-screenshot', 'mute-project', 'vol-slider', 'clones', 'mouse-pos', 'color-picker',
  'remove-sprite-confirm', 'onion-skinning', 'paint-snap', 'default-costume-editor-color', 'bitmap-copy',
  '2d-color-picker', 'paint-skew', 'better-img-uploads', 'pick-colors-from-stage', 'custom-block-shape',
  'editor-square-inputs', 'zebra-striping', 'editor-theme3', 'custom-block-text', 'editor-colored-context-menus',
  'editor-stage-left', 'editor-buttons-reverse-order', 'variable-manager', 'search-sprites', 'sprite-folders',
  'sprite-properties', 'gamepad', 'editor-sounds', 'folders', 'block-switching', 'load-extensions', 'custom-zoom',
  'copy-reporter', 'initialise-sprite-position', 'blocks2image', 'remove-curved-stage-border', 'transparent-orphans',
  'paint-by-default', 'block-cherry-picking', 'hide-new-variables', 'editor-extra-keys', 'hide-delete-button',
  'no-script-bumping', 'disable-stage-drag-select', 'move-to-top-bottom', 'move-to-top-layer', 'disable-paste-offset',
  'block-duplicate', 'rename-broadcasts', 'swap-local-global', 'editor-comment-previews', 'columns', 'number-pad',
  'editor-number-arrow-keys', 'script-snap', 'fullscreen', 'hide-stage', 'zp-straighten-comments',
  'zp-remove-backpack', 'zp-disable-cloud-variables', 'zp-disable-compiler', 'no-category-text', 'green-flag-order',
  'remove-extension-button', 'merge-operators', 'tab-styles', 'window-theme', 'zp-comment-markdown-editor',
  'hide-menubar', 'toolbox-category-drag', 'block-pins', 'show-fps', 'simple-project-analyzer', 'background', 'todo',
  'calculator', 'project-size-display', 'resize-selected-item'
];
