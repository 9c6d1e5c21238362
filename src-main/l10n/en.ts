/**
 * Every text of the main process and the small pages, and those that the editor page takes from here.
 * Names in braces are filled in by whoever shows the text.
 */
export const en = {
  'unload.stay': 'Stay',
  'unload.leave': 'Leave',
  'unload.message': 'Are you sure you want to quit?',
  'unload.reload': 'Are you sure you want to reload?',
  'unload.detail': 'Any unsaved changes will be lost.',

  'addon-settings': 'Addon Settings',
  'privacy-policy': 'Privacy Policy',
  about: 'About {APP_NAME}',
  'in-app-about.privacy': 'Privacy Policy',
  'in-app-about.about': 'About',
  'in-app-about.source-code': 'Source Code',

  'menu.about': 'About {APP_NAME}',
  'menu.new-window': 'New Window',
  'menu.close-window': 'Close Window',
  'menu.settings': 'Settings',
  'menu.addons': 'Addons',
  'menu.package': 'Package Project',
  'menu.reload': 'Reload',
  'menu.learn-more': 'Learn more',

  'context.add-to-dictionary': 'Add to Dictionary',
  'context.open-link': 'Open Link',
  'context.cut': 'Cut',
  'context.copy': 'Copy',
  'context.paste': 'Paste',

  'permission.audio-denied': 'Microphone Permission Denied',
  'permission.audio-denied-description': 'The app will not be able to record sounds or detect loudness.',
  'permission.video-denied': 'Camera Permission Denied',
  'permission.video-denied-description': 'The app will not be able to take photos or use video sensing.',
  'permission.macos-instructions':
    'To change permissions, open System Preferences > Security & Privacy > Privacy > Camera or Microphone.',

  'silent.title': 'This window is not responding',
  'silent.detail':
    'Something in it has been running for a long time. Stopping it keeps the project as it is. Closing ' +
    'the window loses unsaved changes. Other windows are not affected.',
  'silent.wait': 'Wait',
  'silent.stop': 'Stop It',
  'silent.close': 'Close Window',

  'write-failed': 'The file could not be written',
  'busy-file.title': 'Another window is saving {file}',
  'busy-file.detail': 'Your project is saved as soon as that is done.',
  'changed-file.title': '{file} has been changed by another window or program',
  'changed-file.detail': 'Overwriting it loses those changes. To keep both, cancel and save this project as a copy.',
  'changed-file.overwrite': 'Overwrite',

  'crash.title': 'Crashed',
  'crash.description': 'Process crashed: {type}: {reason} ({code})',
  'crash.recovered.title': 'Editor reloaded',
  'crash.recovered.restore-points': 'View Restore Points',
  'crash.recovered.description':
    'The editor process stopped unexpectedly ({reason}). The window has been reloaded ' +
    'and the project reopened, but changes that were not saved before the crash may be lost.',
  'crash.recovered.without-file':
    'The editor process stopped unexpectedly ({reason}). The window has been reloaded. ' +
    'Changes that were not saved before the crash may be lost.',

  'prompt.ok': 'OK',
  'prompt.cancel': 'Cancel',

  'packager.loading-preview': 'Loading...',
  'packager.title': 'Packager',

  'arm-translation.title': 'Please download the ARM version instead',
  'arm-translation.message':
    "You're using {APP_NAME} in a translation layer such as Apple Rosetta. Please install " +
    'the native ARM version instead as it will perform better and use less battery.',
  'arm-translation.ok': 'Exit and Update',
  'arm-translation.ignore': 'Ignore Warning',
  'unnecessary-legacy.title': "Please don't use the legacy version",
  'unnecessary-legacy.message':
    "You are using the 'Legacy' version of {APP_NAME} on a device that doesn't need " +
    'to. This is insecure, slower, and may PERMANENTLY delete your settings and backpack. Please install the normal ' +
    'version instead.',
  'unnecessary-legacy.ok': 'Exit and Update',
  'unnecessary-legacy.ignore': 'Ignore Warning',
  'downgrade-warning.title': 'Downgrading is not supported',
  'downgrade-warning.message':
    'You are using an older version of {APP_NAME} after using a later version. Please ' +
    'exit and download the latest version from {website}.\n\nIf you continue, it is VERY LIKELY that you will ' +
    'PERMANENTLY lose all of your settings and backpack. We WILL NOT be able to recover your data.\n\n(Debug info: ' +
    '{debugInfo})',
  'downgrade-warning.exit': 'Exit and Update',
  'older-browser.title': 'The browser is older than before',
  'older-browser.message':
    "{APP_NAME} shows its windows with this computer's browser. That is now version {current}, " +
    'and the last time it was {stored}. Please exit and update the browser.\n\nIf you continue, it is VERY LIKELY that ' +
    'you will PERMANENTLY lose all of your settings and backpack. We WILL NOT be able to recover your data.',
  'older-browser.exit': 'Exit',
  'downgrade-warning.continue-anyways': 'Continue Anyways (UNSAFE)',

  'migrate.title': 'Finishing update...',
  'migrate.description': 'This is a one-time process that may take a few moments.',
  'migrate.error':
    'There was an error finishing this update. Some data may not have transferred correctly. Send a ' +
    'screenshot of this window to:',
  'migrate.timed-out':
    'This process is taking an unusually long time. If no progress is being made, please send a ' +
    'screenshot of this window to:',
  'migrate.renderer-gone':
    'Updating process crashed (reason: {reason}, code: {code}). Some data may not have ' +
    'transferred correctly. Please send a screenshot of this window to:',
  'migrate.continue-anyways': 'Continue Anyways',
  'migrate.continue-anyways-afterword': 'If any of your data is missing, please contact us at {email}.',
  'migrate.exit': 'Exit',
  'migrate.preparing': 'Preparing...',
  'migrate.transfer-editor': 'Transfering backpack and addon settings...',
  'migrate.transfer-packager': 'Transfering packager settings...',
  'migrate.finalizing': 'Finalizing...',
  'migrate.delete-legacy': 'Deleting old data...',

  'update.window-title': 'Update Available',
  'update.normal-title': 'An update is available',
  'update.security-title': 'A security update is available',
  'update.normal-description': '{appNameVersion} is now available.',
  'update.security-description':
    '{appNameVersion} is now available. This release contains security fixes. Updating is highly recommended.',
  'update.loading': 'Loading...',
  'update.download-button': 'Download Update',
  'update.ignore-button': 'Remind me later',
  'update.permanently-ignore': 'Ignore this update',
  'update.not-available': 'Changelog not available yet.',
  'update.changelog-error': 'Error loading changelog: {error}',

  'project-files': 'Scratch Project',
  'files.svg': 'SVG Image',
  'files.png': 'PNG Image',
  'files.wav': 'WAV Sound',
  'files.sb3': 'Scratch 3 Project',
  'files.sprite3': 'Scratch 3 Sprite',
  'files.txt': 'Text Document',
  'files.json': 'JSON File',
  'files.webm': 'WebM Video',
  'files.html': 'HTML File',
  'files.zip': 'Zip File',

  'security-prompt.title': 'Extension Security',
  'security-prompt.allow': 'Allow',
  'security-prompt.deny': 'Deny',
  'security-prompt.read-clipboard1': 'The project wants to read data from your clipboard.',
  'security-prompt.read-clipboard2':
    'If your clipboard contains things like passwords, the project may be able to ' +
    'share those with other users or servers.',
  'security-prompt.read-clipboard3':
    'Clipboard access may not work on some systems. If allowed, further clipboard ' +
    'reads will be automatically allowed.',
  'security-prompt.notifications1': 'The project wants to display notifications.',
  'security-prompt.notifications2':
    'If allowed, you may be prompted to enable notifications by your operating ' +
    'system, and further notifications will be automatically allowed.',
  'security-prompt.microphone1': 'The project wants to record audio from your microphone.',
  'security-prompt.camera1': 'The project wants to record video from your camera.',
  'security-prompt.recording2':
    'It may be able to share what it records with other users or servers. If allowed, it can record again without ' +
    'asking until its window closes.',

  'unsafe-path.title': 'Invalid File Location',
  'unsafe-path.details':
    'The file you selected ({file}) is in a folder used internally by {APP_NAME}. It is not ' +
    'safe to save projects here as they can be deleted when the app updates. You must choose a different folder.',

  'file-access.window-title': "Can't Access Files",
  'file-access.flatpak':
    'The Flatpak sandbox may be preventing {APP_NAME} from accessing files that you tried to drag and drop:',
  'file-access.how-to-fix':
    'Use the file pickers in the app instead of drag and drop, or run the following command ' +
    'in a terminal and restart the app to grant access:',

  'data-preview.title': 'data: preview',
  'extension-documentation.title': '{APP_NAME} Extension Documentation'
};

/**
 * The keys of `en` as a union, so the English table decides which texts exist. translate() and the
 * Chinese table are typed by it: a key that is misspelt, or removed here but still used there,
 * fails the type check. `en` must stay without an annotation such as Record<string, string>, which
 * would widen this to string and end that check. A new text needs an entry in `en` only, since
 * loadTranslations lays a translation over the English: 'files.html' has no Chinese entry and
 * shows 'HTML File'. The type does not cover the names in braces, nor tranlateOrNull, which takes
 * any string.
 */
export type TextKey = keyof typeof en;
