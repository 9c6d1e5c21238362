import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    'enter-key': 'enter'
  },
  'zh-cn': {
    '@name': '更多按键选项',
    '@description':
      '在“按下 () 键？”和“当按下 () 键”积木的下拉菜单中添加回车、句号、逗号等更多按键。没有此插件的用户也能使用这些按键。',
    '@info-experimentalKeysWarn': '“实验性按键”包括等号、斜杠、分号等，可能不适用于所有操作系统或键盘布局。',
    '@info-shiftKeysWarn':
      '“Shift 按键”包括通常需要同时按 Shift 键和数字键的按键，如井号、感叹号等。它们只能用于“当按下 () 键”积木，且不适用于所有操作系统或键盘布局。',
    '@info-zpKeysWarn': '“Zepharion 按键”只能在 Zepharion 中使用，在 Scratch 中无效。',
    '@settings-name-experimentalKeys': '显示实验性按键',
    '@settings-name-shiftKeys': '显示 Shift 按键',
    '@settings-name-zpKeys': '显示 Zepharion 按键',
    'enter-key': '回车'
  }
} satisfies AddonTexts;
