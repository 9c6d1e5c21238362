/**
 * Keeps window ids as constants, so their users share one spelling.
 */
export const NOTIFICATIONS_WINDOW = 'vn-notifications-window';
export const MY_STUFF_WINDOW = 'vn-mystuff-window';
