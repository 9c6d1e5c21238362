/*
 * Holds the Simplified Chinese texts, which loadTranslations copies over the English ones when
 * this language is chosen. The table is registered under 'zh-cn' and found by that exact id:
 * 'zh-tw' is looked up as 'zh-tw' and then as 'zh', finds neither, and stays English. Nothing here
 * runs by itself, and the import serves the type check alone.
 */
import type {TextKey} from './en';

/**
 * A key may be left out and then shows in English, but an empty text would cover the English one
 * and make translate() show the key itself. Names in braces must be spelt as in `en`, though they
 * may move within the sentence. Use each once per text, because fillIn replaces only the first.
 * Sentences should end in '。': when a value is empty, fillIn cuts from the previous stop or line
 * break through the next stop. Without an {email}, 'migrate.continue-anyways-afterword' thus
 * becomes empty, and without a {website} 'downgrade-warning.message' loses only its second
 * sentence.
 */
export const zhCn: Partial<Record<TextKey, string>> = {
  'unload.stay': '留下',
  'unload.leave': '离开',
  'unload.message': '确定要退出吗？',
  'unload.reload': '确定要重新加载吗？',
  'unload.detail': '所有未保存的更改都将丢失。',

  'addon-settings': '插件设置',
  'privacy-policy': '隐私政策',
  about: '关于 {APP_NAME}',
  'in-app-about.privacy': '隐私政策',
  'in-app-about.about': '关于',
  'in-app-about.source-code': '源代码',

  'menu.about': '关于 {APP_NAME}',
  'menu.new-window': '新窗口',
  'menu.close-window': '关闭窗口',
  'menu.settings': '设置',
  'menu.addons': '插件',
  'menu.package': '打包作品',
  'menu.reload': '重新载入',
  'menu.learn-more': '查看更多',

  'context.add-to-dictionary': '添加到字典',
  'context.open-link': '打开链接',
  'context.cut': '剪切',
  'context.copy': '复制',
  'context.paste': '粘贴',

  'permission.audio-denied': '麦克风权限被拒绝',
  'permission.audio-denied-description': '本应用将无法录制声音或检测响度。',
  'permission.video-denied': '摄像头权限被拒绝',
  'permission.video-denied-description': '本应用将无法拍照或使用视频侦测。',
  'permission.macos-instructions': '若要更改权限，请打开“系统偏好设置 > 安全性与隐私 > 隐私 > 摄像头”或“麦克风”。',

  'silent.title': '此窗口没有响应',
  'silent.detail': '其中有内容已运行了很长时间。停止它会保留作品的现状；关闭窗口将丢失未保存的更改。其他窗口不受影响。',
  'silent.wait': '等待',
  'silent.stop': '停止运行',
  'silent.close': '关闭窗口',

  'write-failed': '无法写入文件',
  'busy-file.title': '另一个窗口正在保存 {file}',
  'busy-file.detail': '它完成后，你的作品就会保存。',
  'changed-file.title': '{file} 已被其他窗口或程序更改',
  'changed-file.detail': '覆盖后那些更改将会丢失。要保留两者，请取消并将此作品保存为副本。',
  'changed-file.overwrite': '覆盖',

  'crash.title': '已崩溃',
  'crash.description': '进程崩溃：{type}：{reason}（{code}）',
  'crash.recovered.title': '编辑器已重新载入',
  'crash.recovered.restore-points': '查看还原点',
  'crash.recovered.description':
    '编辑器进程意外停止（{reason}）。窗口已重新载入，作品也已重新打开，但崩溃前未保存的更改可能已丢失。',
  'crash.recovered.without-file': '编辑器进程意外停止（{reason}）。窗口已重新载入。崩溃前未保存的更改可能已丢失。',

  'prompt.ok': '确定',
  'prompt.cancel': '取消',

  'packager.loading-preview': '加载中……',
  'packager.title': '打包器',

  'arm-translation.title': '请改为下载 ARM 版本',
  'arm-translation.message':
    '你正在通过 Apple Rosetta 之类的转译层使用 {APP_NAME}。请改为安装原生 ARM 版本，它运行更快，也更省电。',
  'arm-translation.ok': '退出并更新',
  'arm-translation.ignore': '忽略警告',
  'unnecessary-legacy.title': '请不要使用旧系统版',
  'unnecessary-legacy.message':
    '你正在一台不需要旧系统版的设备上使用 {APP_NAME} 的“旧系统版”。它不安全、速度更慢，还可能永久删除你的设置和书包。请改为安装普通版本。',
  'unnecessary-legacy.ok': '退出并更新',
  'unnecessary-legacy.ignore': '忽略警告',
  'downgrade-warning.title': '不支持降级',
  'downgrade-warning.message':
    '你在使用过较新版本之后又使用了旧版 {APP_NAME}。请退出并从 {website} 下载最新版本。\n\n' +
    '如果继续，你极有可能永久失去所有设置和书包。我们无法恢复你的数据。\n\n（调试信息：{debugInfo}）',
  'downgrade-warning.exit': '退出并更新',
  'older-browser.title': '浏览器比上次使用的更旧',
  'older-browser.message':
    '{APP_NAME} 用本机的浏览器显示窗口。浏览器现在是 {current} 版，上次是 {stored} 版。请退出并更新浏览器。\n\n' +
    '如果继续，你极有可能永久失去所有设置和书包。我们无法恢复你的数据。',
  'older-browser.exit': '退出',
  'downgrade-warning.continue-anyways': '仍然继续（不安全）',

  'migrate.title': '正在完成更新……',
  'migrate.description': '此过程只需进行一次，可能需要一点时间。',
  'migrate.error': '完成更新时出错。部分数据可能没有正确转移。请将此窗口的截图发送至：',
  'migrate.timed-out': '此过程花费的时间异常地长。如果没有任何进展，请将此窗口的截图发送至：',
  'migrate.renderer-gone':
    '更新进程已崩溃（原因：{reason}，代码：{code}）。部分数据可能没有正确转移。请将此窗口的截图发送至：',
  'migrate.continue-anyways': '仍然继续',
  'migrate.continue-anyways-afterword': '如果有数据丢失，请通过 {email} 联系我们。',
  'migrate.exit': '退出',
  'migrate.preparing': '正在准备……',
  'migrate.transfer-editor': '正在转移书包和插件设置……',
  'migrate.transfer-packager': '正在转移打包器设置……',
  'migrate.finalizing': '正在收尾……',
  'migrate.delete-legacy': '正在删除旧数据……',

  'update.window-title': '有可用更新',
  'update.normal-title': '有可用更新',
  'update.security-title': '有可用的安全更新',
  'update.normal-description': '{appNameVersion} 现已推出。',
  'update.security-description': '{appNameVersion} 现已推出。此版本包含安全修复，强烈建议更新。',
  'update.loading': '加载中……',
  'update.download-button': '下载更新',
  'update.ignore-button': '稍后提醒我',
  'update.permanently-ignore': '忽略此更新',
  'update.not-available': '更新日志尚未发布。',
  'update.changelog-error': '加载更新日志时出错：{error}',

  'project-files': 'Scratch 作品',
  'files.svg': 'SVG 图像',
  'files.png': 'PNG 图像',
  'files.wav': 'WAV 音频',
  'files.sb3': 'Scratch 3 作品',
  'files.sprite3': 'Scratch 3 角色',
  'files.txt': '文本文档',
  'files.json': 'JSON 文件',
  'files.webm': 'WebM 视频',
  'files.zip': 'Zip 压缩文件',

  'security-prompt.title': '扩展安全',
  'security-prompt.allow': '允许',
  'security-prompt.deny': '拒绝',
  'security-prompt.read-clipboard1': '此作品想要读取你的剪贴板数据。',
  'security-prompt.read-clipboard2': '如果剪贴板中有密码之类的内容，此作品可能会将其分享给其他用户或服务器。',
  'security-prompt.read-clipboard3': '剪贴板访问在某些系统上可能无法使用。如果允许，之后的剪贴板读取将自动获得允许。',
  'security-prompt.notifications1': '此作品想要显示通知。',
  'security-prompt.notifications2': '如果允许，操作系统可能会提示你启用通知，之后的通知将自动获得允许。',
  'security-prompt.microphone1': '此作品想要通过你的麦克风录音。',
  'security-prompt.camera1': '此作品想要通过你的摄像头录像。',
  'security-prompt.recording2':
    '此作品可能会将录制的内容分享给其他用户或服务器。如果允许，在其窗口关闭之前再次录制将自动获得允许。',

  'unsafe-path.title': '文件位置无效',
  'unsafe-path.details':
    '你选择的文件（{file}）位于 {APP_NAME} 内部使用的文件夹中。将作品保存在此处并不安全，因为应用更新时可能会将其删除。你必须选择其他文件夹。',

  'file-access.window-title': '无法访问文件',
  'file-access.flatpak': 'Flatpak 沙盒可能阻止了 {APP_NAME} 访问你拖放的文件：',
  'file-access.how-to-fix': '请使用应用内的文件选择器代替拖放，或在终端中运行以下命令并重新启动应用以授予访问权限：',

  'data-preview.title': 'data：预览',
  'extension-documentation.title': '{APP_NAME} 扩展文档'
};
