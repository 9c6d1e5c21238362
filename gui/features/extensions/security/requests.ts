import {
  Bell,
  Camera,
  ClipboardPaste,
  Download,
  ExternalLink,
  Globe,
  MapPin,
  Mic,
  PictureInPicture2,
  Puzzle,
  type LucideIcon
} from 'lucide-react';
import {defineMessages, type MessageDescriptor} from 'react-intl';
import {plainFileName} from '../../../../common/file-names';
import type {SecurityModalType, SecurityRequest} from './prompt-queue';

const messages = defineMessages({
  patching: {id: 'vn.loadExtension.patching', defaultMessage: 'This project contains JavaScript patching blocks.'},
  patchingWarning: {
    id: 'vn.loadExtension.patchingWarning',
    defaultMessage:
      'JavaScript patching runs with full access to Ovelt. It could steal your login session, take ' +
      'over your account, read or change projects and settings, or run other malicious code. Only continue if you ' +
      "trust this project's author."
  },
  scripts: {
    id: 'vn.loadExtension.jsExecution',
    defaultMessage: 'This project runs JavaScript with the {name} extension.'
  },
  scriptsWarning: {
    id: 'vn.loadExtension.jsExecutionWarning',
    defaultMessage:
      'It runs with full access to Ovelt. It could steal your login session, take over your account, ' +
      'read or change projects and settings, or run other malicious code. Only continue if you trust this ' +
      "project's author."
  },
  embedded: {
    id: 'zp.loadExtension.embedded',
    defaultMessage: 'This project wants to add extra blocks (a custom extension) built into it:'
  },
  remote: {
    id: 'zp.loadExtension.url',
    defaultMessage: 'This project wants to add extra blocks (a custom extension) from another website:'
  },
  fetch: {id: 'zp.fetch.title', defaultMessage: 'The project wants to connect to the website:'},
  fetchWhy: {
    id: 'zp.securityManager.why',
    defaultMessage:
      'This could be used to download images or sounds, implement multiplayer, access an API, or for ' +
      'malicious purposes. This will share your IP address, general location, and possibly other data with the website.'
  },
  fetchTrust: {
    id: 'zp.securityManager.trust',
    defaultMessage: 'If allowed, further requests to the same website will be automatically allowed.'
  },
  openWindow: {
    id: 'zp.openWindow.title',
    defaultMessage: 'The project wants to open a new window or tab with the URL:'
  },
  openWindowDanger: {
    id: 'zp.openWindow.dangerous',
    defaultMessage:
      'This website has not been reviewed by the {APP_NAME} developers. It may contain dangerous or ' +
      'malicious code.'
  },
  redirect: {id: 'zp.redirect.title', defaultMessage: 'The project wants to navigate this tab to the URL:'},
  redirectDanger: {
    id: 'zp.redirect.dangerous',
    defaultMessage:
      'This website has not been reviewed by the {APP_NAME} developers. It may contain dangerous or ' +
      'malicious code.'
  },
  recordAudio: {
    id: 'zp.recordAudio.title',
    defaultMessage:
      'The project wants to record audio from your microphone. This could include a text transcript or ' +
      'raw audio data. The project may be able to share audio with other users or servers.'
  },
  recordAudioPermission: {
    id: 'zp.recordAudio.permission',
    defaultMessage:
      'If allowed, you may be prompted to enable microphone access by your browser, and further ' +
      'microphone access will be automatically allowed.'
  },
  recordVideo: {
    id: 'zp.recordVideo.title',
    defaultMessage:
      'The project wants to record video from your camera. The project may be able to share images ' +
      'with other users or servers.'
  },
  recordVideoPermission: {
    id: 'zp.recordVideo.permission',
    defaultMessage:
      'If allowed, you may be prompted to enable camera access by your browser, and further camera ' +
      'access will be automatically allowed.'
  },
  clipboard: {id: 'zp.clipboard.title', defaultMessage: 'The project wants to read data from your clipboard.'},
  clipboardDanger: {
    id: 'zp.clipboard.danger',
    defaultMessage:
      'If your clipboard contains things like passwords, the project may be able to share those with ' +
      'other users or servers.'
  },
  clipboardPermission: {
    id: 'zp.clipboard.permission',
    defaultMessage:
      'Clipboard access may not work in some browsers. If allowed, further clipboard reads will be ' +
      'automatically allowed.'
  },
  notify: {id: 'zp.notify.title', defaultMessage: 'The project wants to display notifications.'},
  notifyPermission: {
    id: 'zp.notify.permission',
    defaultMessage:
      'If allowed, you may be prompted to enable notifications by your browser, and further ' +
      'notifications will be automatically allowed.'
  },
  geolocate: {id: 'zp.geolocate.title', defaultMessage: 'The project wants to know your location.'},
  geolocatePermission: {
    id: 'zp.geolocate.permission',
    defaultMessage: 'If allowed, you may be prompted to allow location access by your browser.'
  },
  embedHtml: {id: 'zp.embed.title1', defaultMessage: 'The project wants to embed HTML content over the stage:'},
  embedRemote: {id: 'zp.embed.title2', defaultMessage: 'The project wants to embed remote content over the stage:'},
  embedRisks: {
    id: 'zp.embed.risks',
    defaultMessage:
      'While the embed will be sandboxed, it will still have access to information about your device ' +
      'such as your IP and general location.'
  },
  embedPersistent: {
    id: 'zp.embed.persistent',
    defaultMessage: 'If allowed, further embeds to the same site will be automatically allowed.'
  },
  download: {
    id: 'zp.download.file',
    defaultMessage:
      'The project wants to download a file to your computer. It will be saved as {name} in your downloads folder.'
  },
  downloadDanger: {
    id: 'zp.download.danger',
    defaultMessage: 'This file has not been reviewed by the {APP_NAME} developers.'
  },
  executable: {
    id: 'zp.download.executable',
    defaultMessage: 'This is an executable file format that may contain malicious code if you run it.'
  }
});

const executables = new Set(
  (
    'exe msi msix msixbundle com scf scr sct dll appx appxbundle reg iso drv sys app dmg ' +
    'pkg so a run appimage deb rpm snap flatpakref jar crx xpi url webloc inetloc lnk shortcut bat cmd ps1 psm1 asp ' +
    'vbs vbe ws wsf wsc ahk docm dotm xlm xlsm xltm xla xlam pptm potm ppsm sldm sh js py hta desktop'
  ).split(' ')
);

export function isExecutable(fileName: string): boolean {
  // Windows drops what stands here behind the ending.
  const name = plainFileName(fileName).replace(/[. ]+$/, '');
  return name.includes('.') && executables.has(name.slice(name.lastIndexOf('.') + 1).toLowerCase());
}

export const requestIcons: Record<SecurityModalType, LucideIcon> = {
  LoadExtension: Puzzle,
  Fetch: Globe,
  OpenWindow: ExternalLink,
  Redirect: ExternalLink,
  RecordAudio: Mic,
  RecordVideo: Camera,
  ReadClipboard: ClipboardPaste,
  Notify: Bell,
  Geolocate: MapPin,
  Embed: PictureInPicture2,
  Download
};

interface Texts {
  title: MessageDescriptor;
  warning?: MessageDescriptor;
  notes?: MessageDescriptor[];
}

/** What the user reads: what is asked for, what to beware of, and what else to know. */
export function describeRequest(request: SecurityRequest): Texts {
  switch (request.type) {
    case 'LoadExtension':
      if (request.codeOfBlocks === 'patching') return {title: messages.patching, warning: messages.patchingWarning};
      if (request.codeOfBlocks) return {title: messages.scripts, warning: messages.scriptsWarning};
      return {title: isData(request.url) ? messages.embedded : messages.remote};
    case 'Embed':
      return isData(request.url)
        ? {title: messages.embedHtml, notes: [messages.embedRisks]}
        : {title: messages.embedRemote, notes: [messages.embedRisks, messages.embedPersistent]};
    case 'Download':
      return {
        title: messages.download,
        notes: [messages.downloadDanger],
        ...(isExecutable(request.name) && {warning: messages.executable})
      };
    default:
      return plainTexts[request.type];
  }
}

const plainTexts: Record<Exclude<SecurityModalType, 'LoadExtension' | 'Embed' | 'Download'>, Texts> = {
  Fetch: {title: messages.fetch, notes: [messages.fetchWhy, messages.fetchTrust]},
  OpenWindow: {title: messages.openWindow, notes: [messages.openWindowDanger]},
  Redirect: {title: messages.redirect, notes: [messages.redirectDanger]},
  RecordAudio: {title: messages.recordAudio, notes: [messages.recordAudioPermission]},
  RecordVideo: {title: messages.recordVideo, notes: [messages.recordVideoPermission]},
  ReadClipboard: {title: messages.clipboard, notes: [messages.clipboardDanger, messages.clipboardPermission]},
  Notify: {title: messages.notify, notes: [messages.notifyPermission]},
  Geolocate: {title: messages.geolocate, notes: [messages.geolocatePermission]}
};

export const isData = (url: string): boolean => /^data:/i.test(url);
