/** What the user is called, and what is told about his use. */
export default {
  'zp.usernameModal.title': '更改用户名',
  'zp.usernameModal.mustChange': '抱歉，云变量服务器认为你的用户名可能不安全。请改用其他名称，或{resetIt}。',
  'zp.usernameModal.mustChange.resetIt': '重置它（推荐）',
  'zp.usernameModal.new': '新用户名：',
  'zp.usernameModal.reset': '重置',
  'zp.usernameModal.characters': '可以使用字母 A 到 Z、数字以及 _ - @，最多 20 个字符。',

  'gui.telemetryOptIn.label': '发送统计数据，帮助改进 Scratch',
  'gui.telemetryOptIn.body1':
    'Scratch 团队一直希望更好地了解世界各地如何使用 Scratch。你可以允许 Scratch 自动向 Scratch 团队发送使用信息，为此提供帮助。',
  'gui.telemetryOptIn.body2':
    '我们收集的信息包括所选语言、积木的使用情况，以及保存、加载和上传作品等操作。我们不收集任何个人信息。详情请参阅我们的{privacyPolicyLink}。',
  'gui.telemetryOptIn.privacyPolicyLink': '隐私政策',
  'gui.telemetryOptIn.optInText': '与 Scratch 团队分享我的使用数据',
  'gui.telemetryOptIn.optInTooltip': '启用统计',
  'gui.telemetryOptIn.optOutText': '不与 Scratch 团队分享我的使用数据',
  'gui.telemetryOptIn.optOutTooltip': '停用统计',
  'gui.telemetryOptIn.settingWasUpdated': '你的设置已更新。',
  'gui.telemetryOptIn.buttonClose': '关闭'
};
