/*
 * Holds the wording for saving blocks as SVG or PNG pictures: menu entries, warnings before a
 * large PNG export and an error message. Both languages use the same message keys, and the Chinese
 * part adds keys starting with "@" for the addon's own name and description.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

/**
 * The names in braces, {width}, {height} and {message}, are places for values, so a translation
 * has to keep them letter for letter.
 */
export default {
  en: {
    export_all_to_SVG: 'Save all blocks as SVG',
    export_all_to_PNG: 'Save all blocks as PNG',
    export_selected_to_SVG: 'Save these blocks as SVG',
    export_selected_to_PNG: 'Save these blocks as PNG',
    very_large:
      'This block stack is very large ({width}×{height} pixels). Exporting as PNG may use a lot of memory and could crash your browser. Consider exporting as SVG instead, or click OK to continue with PNG export.',
    low_memory: 'Browser is low on memory. Try closing other tabs or refreshing the page before exporting to PNG.',
    too_large:
      'Your block stack is too large to export as a PNG. Try exporting a smaller portion of blocks, or use SVG format instead.',
    failed: 'Failed to export image. Error: {message}'
  },
  'zh-cn': {
    '@name': '将积木保存为图片',
    '@description': '右键点击代码区，将积木导出为 SVG/PNG 图片。',
    export_all_to_SVG: '将所有积木保存为 SVG',
    export_all_to_PNG: '将所有积木保存为 PNG',
    export_selected_to_SVG: '将这些积木保存为 SVG',
    export_selected_to_PNG: '将这些积木保存为 PNG',
    very_large:
      '这组积木非常大（{width}×{height} 像素）。导出为 PNG 可能占用大量内存并使浏览器崩溃。建议改为导出 SVG；点击“确定”则继续导出 PNG。',
    low_memory: '浏览器内存不足。请先关闭其他标签页或刷新页面，再导出为 PNG。',
    too_large: '积木太大，无法导出为 PNG。请导出较小的一部分，或改用 SVG 格式。',
    failed: '导出图片失败。错误：{message}'
  }
} satisfies AddonTexts;
