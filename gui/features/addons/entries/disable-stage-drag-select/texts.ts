import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '编辑器中角色不可拖动',
    '@description': '在编辑器的舞台上只能拖动设为可拖动的角色。按住 Shift 可照常拖动任何角色。',
    '@settings-name-drag_while_stopped': '作品停止时允许拖动'
  }
} satisfies AddonTexts;
