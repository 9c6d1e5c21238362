/**
 * Addons, the looks of windows and tabs, and other parts of the page find elements by these beginnings of their class
 * names. A style sheet `menu-bar.module.css` with a class `active` makes `menu-bar_active_` and five characters.
 */
export const classStems = [
  'gui_page-wrapper', 'gui_menu-bar-position', 'gui_flex-wrapper', 'gui_tab-list', 'gui_tab', 'gui_tab-panel',
  'gui_blocks-wrapper',
  'menu-bar_menu-bar', 'menu-bar_menu-bar-item', 'menu-bar_active', 'menu-bar-menu_menu-bar-menu', 'menu_menu',
  'settings-menu_dropdown-label', 'alerts_alerts-inner-container',
  'stage_stage', 'stage_full-screen', 'stage_green-flag-overlay-wrapper', 'stage-wrapper_full-screen',
  'stage-wrapper_offset-controls', 'stage-header_stage-header-wrapper', 'stage-header_stage-menu-wrapper',
  'stage-header_stage-size-row', 'stage-header_stage-size-toggle-group', 'stage-header_fullscreen-buttons-row',
  'stage-header_stage-button', 'stage-header_stage-button-icon', 'controls_controls-container',
  'green-flag_green-flag', 'stop-all_stop-all', 'toggle-buttons_row', 'toggle-buttons_button',
  'monitor-list_monitor-list-scaler', 'monitor_value', 'monitor_large-value',
  'backpack_backpack-container', 'assets-modal_body', 'assets-modal_folder-button', 'connection-modal_peripheral-tile',
  'project-assets-manager_tree', 'project-assets-manager_folder-row', 'project-assets-manager_file-row',
  'question_question-submit-button', 'target-pane_target-pane', 'target-pane_stage-selector-wrapper',
  'sprite-selector_sprite-selector', 'sprite-selector_scroll-wrapper', 'sprite-selector_items-wrapper',
  'sprite-selector_sprite-wrapper', 'sprite-selector-item_sprite-selector-item', 'sprite-selector-item_is-selected',
  'sprite-selector-item_sprite-name', 'sprite-selector-item_sprite-info', 'stage-selector_stage-selector',
  'stage-selector_is-selected', 'stage-selector_header', 'delete-button_delete-button',
  'delete-button_delete-button-visible', 'sprite-info_sprite-info', 'direction-picker_button-row',
  'action-menu_main-button', 'action-menu_more-buttons', 'action-menu_expanded', 'action-menu_tooltip',
  'action-menu_coming-soon-tooltip', 'asset-panel_wrapper', 'asset-panel_detail-area',
  'sound-editor_round-button', 'record-modal_modal', 'record-modal_body', 'record-modal_meter-container',
  'record-modal_waveform-container', 'record-modal_ok-button'
] as const;
