/*
 * Ties the addon to one appearance toggle by handing both to writeOwnSetting; no button is touched
 * here.
 */
import {appearanceToggles} from '../../../../../ui/preferences/appearance-toggles';
import type {Userscript} from '../../api';
import {writeOwnSetting} from '../../own-setting';

const run: Userscript = ({addon}) => writeOwnSetting(addon, appearanceToggles['hide-delete-button']);

export const resources = {'userscript.js': run};
