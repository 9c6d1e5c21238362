/*
 * Chooses the explanations shown for a target, once for its operating system and once for the
 * runtime around the project. Two functions pick a `Note` by looking for parts of the target's
 * name, and `NoteView` renders it or nothing. The choice is pure: it depends only on the target,
 * and the texts are translated at rendering.
 */
import {useTranslation, type MessageId} from '../locales/translate';
import type {PackagerTarget} from '../options';
import {Heading, Warning} from './rows';

/** A paragraph, a list, or what somebody must not overlook. */
type NotePart = MessageId | MessageId[] | {warning: MessageId};
interface Note {
  /** The same in every language. */
  title: string;
  /**
   * Rendered in this order; the shape of a part decides its element.
   */
  parts: NotePart[];
}

/**
 * Matches parts of the name, so `electron-win-arm` and `nwjs-win32` get the same note. Targets
 * without a system, such as `html` and `zip`, get null.
 */
function platformNote(target: PackagerTarget): Note | null {
  if (target.includes('win')) {
    return {title: 'Windows', parts: ['options.windowsAppInfo', 'options.windowsAppIconInfo']};
  }
  if (target.includes('mac')) {
    return {
      title: 'macOS',
      parts: ['options.macOSAppInfo', ['options.macOSAppOption1', 'options.macOSAppOption2']]
    };
  }
  return target.includes('linux') ? {title: 'Linux', parts: ['options.linuxAppInfo']} : null;
}

function electronPart(target: PackagerTarget): NotePart[] {
  // Windows is settled first, because `electron-linux-arm32` contains `32` too. Of the Windows
  // targets only `electron-win32` has an extra text.
  if (target.includes('win')) return target.includes('32') ? ['options.electronWinInfo'] : [];
  return [target.includes('mac') ? 'options.electronMacInfo' : 'options.electronLinuxInfo'];
}

/**
 * The runtime is independent of the system: `nwjs-mac` gets the texts for NW.js and one more for
 * the Mac. Targets that name no runtime fall through to null.
 */
function runtimeNote(target: PackagerTarget): Note | null {
  if (target.includes('electron')) {
    return {title: 'Electron', parts: ['options.electronInfo', ...electronPart(target)]};
  }
  if (target.includes('nwjs')) {
    const onMac: NotePart[] = target.includes('mac') ? ['options.nwjsMacInfo'] : [];
    return {
      title: 'NW.js',
      parts: [{warning: 'options.nwjsInfo'}, 'options.nwjsDescription', 'options.nwjsDocumentation', ...onMac]
    };
  }
  if (!target.includes('webview-mac')) return null;
  return {
    title: 'WKWebView',
    parts: [
      'options.wkwebviewInfo',
      'options.wkwebviewCompatibility',
      'options.wkwebviewNote',
      ['options.wkwebviewLimitation1', 'options.wkwebviewLimitation2', 'options.wkwebviewLimitation3'],
      'options.wkwebviewAlternative'
    ]
  };
}

/** What to expect from the system that the application is for. */
export const PlatformNote = ({target}: {target: PackagerTarget}) => <NoteView note={platformNote(target)} />;

/** What to expect from the program around the project. */
export const RuntimeNote = ({target}: {target: PackagerTarget}) => <NoteView note={runtimeNote(target)} />;

/**
 * Strings must be handled first, as `in` throws on a string. An array has no `warning`, so it
 * falls through to the list. Its message ids serve as keys and must differ within one list.
 */
function NoteView({note}: {note: Note | null}) {
  const translate = useTranslation();
  if (!note) return null;
  return (
    <>
      <Heading>{note.title}</Heading>
      {note.parts.map((part, i) => {
        if (typeof part === 'string') return <p key={i}>{translate(part)}</p>;
        if ('warning' in part) return <Warning key={i}>{translate(part.warning)}</Warning>;
        return (
          <ul key={i}>
            {part.map(id => (
              <li key={id}>{translate(id)}</li>
            ))}
          </ul>
        );
      })}
    </>
  );
}
