/*
 * Texts for the menu items of the scope switch and for its refusals. The keys beginning with
 * 'cant-convert' are those that refusalOf answers, so they must change together.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

/**
 * {sprites} takes all names joined by commas, {sprite} the first one alone. The refusals for cloud
 * and stage come with no targets, so their texts must do without either placeholder. That for use
 * elsewhere is chosen when exactly one other sprite uses the variable, and so can speak of a
 * single name.
 */
export default {
  en: {
    'edit-variable-header': 'Edit Variable',
    'edit-list-header': 'Edit List',
    'edit-variable-option': 'Edit variable',
    'edit-list-option': 'Edit list',
    'to-global': 'Make available to all sprites',
    'to-local': 'Make available to this sprite only',
    'cant-convert-cloud': 'A cloud variable cannot belong to one sprite.',
    'cant-convert-stage': 'Variables of the stage are always available to all sprites.',
    'cant-convert-to-local': 'This cannot be for one sprite only, as several use it: {sprites}.',
    'cant-convert-used-elsewhere': 'This cannot be for this sprite only, as {sprite} uses it.',
    'cant-convert-conflict': 'This cannot be for all sprites, as others have their own one of that name: {sprites}.'
  },
  'zh-cn': {
    '@name': '在“适用于所有角色”和“仅适用于当前角色”之间切换变量',
    '@description':
      '重命名变量或列表时提供更多选项：可以切换“适用于所有角色”和“仅适用于当前角色”，以及变量是否存储在云端。右键点击变量或列表也可以快速切换。',
    'edit-variable-header': '编辑变量',
    'edit-list-header': '编辑列表',
    'edit-variable-option': '编辑变量',
    'edit-list-option': '编辑列表',
    'to-global': '改为适用于所有角色',
    'to-local': '改为仅适用于当前角色',
    'cant-convert-cloud': '云变量不能只属于一个角色。',
    'cant-convert-stage': '舞台的变量始终适用于所有角色。',
    'cant-convert-to-local': '多个角色正在使用它，因此不能改为仅适用于一个角色：{sprites}。',
    'cant-convert-used-elsewhere': '{sprite}正在使用它，因此不能改为仅适用于当前角色。',
    'cant-convert-conflict': '其他角色有自己的同名变量，因此不能改为适用于所有角色：{sprites}。'
  }
} satisfies AddonTexts;
