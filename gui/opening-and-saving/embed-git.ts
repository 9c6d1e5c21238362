import {switchSetting} from '../../ui/preferences/setting';

/** Whether saved projects carry their version-control repository. */
export const embedGit = switchSetting('vn:embed-git-on-save', false, {event: 'vn:embed-git-on-save-changed'});
