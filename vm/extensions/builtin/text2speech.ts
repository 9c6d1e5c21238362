/*
 * Speaks text aloud through the browser's speech synthesis and makes the calling script wait until
 * the utterance is over. The voice is kept for each target in its custom state, while the language
 * is kept on the stage, so the whole project shares it. A speak block reads both, picks a system
 * voice to fit and puts a finish callback into a shared set. That callback resolves the block's
 * promise, whether the utterance ends, fails, is silenced with the project or never starts.
 */
import {Cast} from '../../../common/cast';
import {getMessageLocale} from '../../../common/format-descriptor';
import {vmLog as log} from '../../../common/logger';
import {wrapClamp} from '../../../common/numbers';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockArguments} from '../../blocks/block-package';
import type {BlockUtility} from '../../engine/block-utility';
import type {Runtime} from '../../engine/runtime';
import {blocksOf, choice, icons, menu, message, plainMenu, words} from './description';
import {findLanguage, languageItems} from './languages';

interface VoiceState {
  voice: VoiceName;
}
type VoiceName = keyof typeof voices;

const STATE_KEY = 'Scratch.speech';
/** How the page's own voices become ours. The names tell a deep voice from a high one where the system has both. */
const voices = {
  ALTO: {pitch: 1.1, rate: 1, prefer: /female|samantha|victoria|zira|susan|karen|google us/i},
  TENOR: {pitch: 0.8, rate: 1, prefer: /\bmale|alex|daniel|david|mark|fred/i},
  SQUEAK: {pitch: 2, rate: 1.2, prefer: /female|samantha|zira/i},
  GIANT: {pitch: 0.1, rate: 0.75, prefer: /\bmale|alex|david/i},
  KITTEN: {pitch: 1.8, rate: 1.1, prefer: /female|samantha|zira/i}
};
const languages = [
  'ar',
  'zh-cn',
  'da',
  'nl',
  'en',
  'fr',
  'de',
  'hi',
  'is',
  'it',
  'ja',
  'ko',
  'nb',
  'pl',
  'pt-br',
  'pt',
  'ro',
  'ru',
  'es',
  'es-419',
  'sv',
  'tr',
  'cy'
];
const speechIcons = icons(
  '<path d="M6 8h28v18H20l-8 7v-7H6Z"/><path d="M12 15h16M12 20h11" stroke="#0fbd8c" stroke-width="2.500"/>'
);

export class Text2SpeechExtension {
  /** Of scripts that wait for their words. */
  readonly #waiting = new Set<() => void>();

  /**
   * Both listeners are arrow functions held in fields, so dispose() can hand the very same
   * references to off().
   */
  constructor(private readonly runtime: Runtime) {
    runtime.on('PROJECT_STOP_ALL', this.#silence);
    runtime.on('targetWasCreated', this.#copyVoice);
  }

  dispose(): void {
    this.#silence();
    this.runtime.off('PROJECT_STOP_ALL', this.#silence);
    this.runtime.off('targetWasCreated', this.#copyVoice);
  }

  getInfo() {
    const {command} = blocksOf('text2speech');
    return {
      id: 'text2speech',
      name: message('text2speech.categoryName', 'Text to Speech'),
      ...speechIcons,
      blocks: [
        command('speakAndWaitBlock', 'speak [WORDS]', {WORDS: words('text2speech.defaultTextToSpeak', 'hello')}),
        command('setVoiceBlock', 'set voice to [VOICE]', {VOICE: choice('voices', 'ALTO')}),
        command('setLanguageBlock', 'set language to [LANGUAGE]', {LANGUAGE: choice('languages', this.#language)})
      ],
      menus: {
        voices: menu('text2speech', {ALTO: 'alto', TENOR: 'tenor', SQUEAK: 'squeak', GIANT: 'giant', KITTEN: 'kitten'}),
        languages: plainMenu(languageItems(languages))
      }
    };
  }

  setVoiceBlock(args: BlockArguments, util: BlockUtility): void {
    const names = Object.keys(voices) as VoiceName[];
    const wanted = Cast.toString(args.VOICE).toUpperCase();
    // Numbers count the voices from 1, and around.
    const name = names.find(each => each === wanted) ?? names[wrapClamp(parseInt(wanted, 10) - 1, 0, names.length - 1)];
    // The voice "7" gives index 6, which wraps around the five names to index 1, TENOR. Where no
    // name comes out, the target keeps its present voice.
    if (name) this.#stateOf(util.target).voice = name;
  }

  /** The project's, else the editor's own where it can be spoken. */
  get #language(): string {
    return (
      this.runtime.getTargetForStage()?.textToSpeechLanguage ?? findLanguage(languages, getMessageLocale()) ?? 'en'
    );
  }

  setLanguageBlock(args: BlockArguments): void {
    const language = findLanguage(languages, Cast.toString(args.LANGUAGE));
    // An unknown language changes nothing. Once set, the stage's value goes before the editor's
    // locale in #language.
    if (language) this.runtime.getTargetForStage()!.textToSpeechLanguage = language;
  }

  speakAndWaitBlock(args: BlockArguments, util: BlockUtility): Promise<void> | undefined {
    const {speechSynthesis} = globalThis;
    const name = this.#stateOf(util.target).voice;
    const text = Cast.toString(args.WORDS).trim();
    // With no speech engine or only blanks to say there is nothing to wait for, so no promise is
    // returned.
    if (!speechSynthesis || !text) return undefined;
    const isKitten = name === 'KITTEN';
    // The kitten says "meow" for each run of characters between blanks, so "hello big world"
    // becomes three of them, and as English whatever the project's language is.
    const language = isKitten ? 'en' : this.#language;
    const utterance = new SpeechSynthesisUtterance(isKitten ? text.replace(/\S+/g, 'meow') : text);
    const {pitch, rate, prefer} = voices[name];
    // On Linux voices name Mandarin, not Chinese.
    const spoken = language === 'zh-cn' ? /^(zh|cmn)/i : new RegExp(`^${language.split('-')[0]}`, 'i');
    // Only the part before the hyphen counts: "pt-br" looks for /^pt/i, so a voice for "pt-PT"
    // fits as well.
    const fitting = speechSynthesis.getVoices().filter(voice => spoken.test(voice.lang));
    // A preferred name wins, then the first voice of the language. With null the browser chooses a
    // voice by `lang` itself.
    Object.assign(utterance, {
      pitch,
      rate,
      volume: util.target.volume / 100,
      lang: language,
      voice: fitting.find(voice => prefer.test(voice.name)) ?? fitting[0] ?? null
    });
    return new Promise(resolve => {
      // May run more than once for a text, for instance from #silence and then from a late event.
      // Clearing, deleting and resolving again have no effect.
      const finish = (): void => {
        clearInterval(clock);
        this.#waiting.delete(finish);
        resolve();
      };
      // A system without voices says nothing, not even that it has finished. Texts wait for the ones before them.
      let patience = 3;
      // A set keeps the order of insertion, so the first entry is the oldest text, and only that
      // one loses patience. If it never starts, 3 counts down to -1 and the fourth tick ends the
      // wait, after about four seconds.
      const clock = setInterval(() => {
        const [speaking] = this.#waiting;
        if (speaking === finish && --patience < 0) finish();
      }, 1000);
      this.#waiting.add(finish);
      utterance.onstart = () => {
        // Speech that has begun gets one more second for each character, 5 for "hello", so that a
        // long text is not given up halfway.
        patience += text.length;
      };
      utterance.onend = finish;
      utterance.onerror = event => {
        // Cancelling, as #silence does, also arrives here as an error, but it is an expected end
        // and not worth a warning.
        if (event.error !== 'canceled' && event.error !== 'interrupted')
          log.warn('The text could not be spoken:', event.error);
        finish();
      };
      speechSynthesis.speak(utterance);
    });
  }

  #stateOf(target: DrawableTarget): VoiceState {
    let state: VoiceState | undefined = target.getCustomState(STATE_KEY);
    // The new object is stored as well as returned, because setVoiceBlock changes it in place.
    if (!state) target.setCustomState(STATE_KEY, (state = {voice: 'ALTO'}));
    return state;
  }

  readonly #silence = (): void => {
    // cancel() empties the speech queue of the whole page, so it is called only while texts of
    // this extension are waiting. The callbacks then run directly instead of relying on the
    // browser's events. Each deletes itself from the set, which a loop over a set allows.
    if (this.#waiting.size) globalThis.speechSynthesis?.cancel();
    for (const finish of this.#waiting) finish();
  };

  readonly #copyVoice = (created: DrawableTarget, source?: DrawableTarget): void => {
    // The copy is a new object, so a later change of voice in the clone does not reach its source,
    // nor the other way round.
    if (source?.getCustomState(STATE_KEY)) created.setCustomState(STATE_KEY, {...this.#stateOf(source)});
  };
}
