/*
 * Lists the places for the menu bar's title with their translatable labels, and names the default.
 */
import type {MessageDescriptor} from 'react-intl';

/**
 * Must be a key of MENU_BAR_ALIGNS.
 */
export const DEFAULT_MENU_BAR_ALIGN = 'center';

/** Where the menu bar puts its title. */
export const MENU_BAR_ALIGNS: Record<string, MessageDescriptor & {id: string}> = {
  left: {id: 'zp.menuBar.align.left', defaultMessage: 'Left', description: 'Label for left-aligned menu bar'},
  center: {id: 'zp.menuBar.align.center', defaultMessage: 'Center', description: 'Label for center-aligned menu bar'}
};
