import {switchSetting} from '../preferences/setting';

/** Whether the palette offers only what plain Scratch can run. */
export const vanillaPalette = switchSetting('vn:vanilla-palette', false, {event: 'vn:vanilla-palette-changed'});
