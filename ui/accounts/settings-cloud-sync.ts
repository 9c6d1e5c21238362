import {menuBarSettingDefinitions, getMenuBarSetting, menuBarSettingKey} from '../preferences/menu-bar-settings';
import {showLayout, storedHidden, storedOrders} from '../preferences/menu-bar-layout';
import {getLocalStorageItem, removeLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';
import {textSetting} from '../preferences/setting';
import {onLocalChange} from '../preferences/settings-cloud-sync';
import {newUuid} from '../themes/custom-theme';
import {storedTheme} from '../themes/detect-theme';
import {wallpaperHistory} from '../themes/histories';
import {accentMenuBar, compactSave, MENU_BAR_TEXT_MODES, menuBarText} from '../themes/menu-bar-appearance';
import {adoptPictures, withPictures} from '../themes/theme-files';
import {isRecord} from '../themes/theme-form';
import {customThemes} from '../themes/theme-library';
import {forgetPicture, STORED_PICTURES} from '../themes/wallpaper-pictures';
import {request} from './accounts-client';
import {talvoSettings} from './talvo-settings';
import {connectTokens, getTokens, signedInUser} from './tokens';

const DELAY = 800;
/** So long another window of this computer has to send its changes itself. */
const DELAY_OF_OTHERS = 5000;
/** With photos as wallpapers, the preferences are as large as a few of them. */
const TIMEOUT = 300_000;
/** Saves of two computers that are further apart do not meet. */
const LONGEST_OVERLAP = 60_000;
/** There while something has changed here that the account has not got. Each change writes another text. */
const DIRTY = 'zp:settings-dirty';

/** Shown in place of the account's own name. */
export const usernameOverride = textSetting('zp:username-override', {isCarried: true});
interface Preferences {
  theme: Record<string, any> | null;
  customThemes: any[];
  settings: Record<string, any>;
}
interface Agreement extends Preferences {
  /** The id of whose account it is. */
  user: string;
  /** The account has told its preferences, or taken ours. */
  isAnswered: boolean;
  /** There if this computer was the last to save, as far as it knows. */
  lastSave?: Save;
}
interface Save {
  /** What the account had before. */
  before: Preferences;
  /** The preferences' own time, and that of the answer. */
  from: number;
  to: number;
}

/** The preferences that the account and this computer last agreed on. */
const agreedPreferences = textSetting('vn:settings-agreed');

let timer: ReturnType<typeof setTimeout> | undefined;

/** To be called as the page starts: what changes before the account has answered counts, too. */
export function sendLocalChanges(): void {
  onLocalChange((delay = DELAY) => {
    if (!signedInUser.get()) return;
    markUnsent();
    clearTimeout(timer);
    timer = setTimeout(exchangePreferences, delay);
  });
  // The window in which something has changed may have closed before it could send that.
  window.addEventListener('storage', ({key, newValue}) => {
    if (key !== DIRTY || !newValue) return;
    setTimeout(() => getLocalStorageItem(DIRTY) === newValue && exchangePreferences(), DELAY_OF_OTHERS);
  });
}

const markUnsent = (): boolean => setLocalStorageItem(DIRTY, `${Date.now()}.${Math.random()}`);

/**
 * One after the other in all windows: an answer from before another one's save would undo what has changed here. The next
 * user need not wait until the last one's has ended.
 */
export function exchangePreferences(): void {
  void navigator.locks.request(`vn:settings-exchange:${signedInUser.get()?.id}`, exchange);
}

/** To be called before somebody counts as signed in. What another user has left here goes first. */
export function beginCloudSync(user: string): void {
  const before = signedInUser.get();
  const owner = agreement()?.user ?? before?.id;
  if (owner && owner !== user) endCloudSync();
  // Changes since the login has expired were not noted.
  else if (owner && !before) markUnsent();
}

/**
 * The looks that the account has leave this computer, and come back with the next sign-in. What has not reached the
 * account stays, and so do settings that tell nothing of the user.
 */
export function endCloudSync(): void {
  clearTimeout(timer);
  removeLocalStorageItem(DIRTY);
  usernameOverride.reset(false);
  const agreed = agreement();
  const pictures = picturesIn(agreed);
  agreedPreferences.reset();
  if (!agreed?.isAnswered) return;
  const {theme, customThemes: themes} = preferences();
  const theirs = new Map(agreed.customThemes.map(one => [one?.uuid, one]));
  // By its old id the account's form would take its place.
  const ids = new Map(
    themes
      .filter(one => !isSame(one, theirs.get(one.uuid)))
      .map(({uuid}) => [uuid, theirs.has(uuid) ? newUuid() : uuid])
  );
  const id = ids.get(theme?.customThemeUuid);
  const chosen = id ? {...theme, customThemeUuid: id} : null;
  arrive({
    theme: isOfLibrary(theme) ? chosen : joinChosen(agreed.theme, theme, null),
    customThemes: themes.flatMap(one => (ids.has(one.uuid) ? [{...one, uuid: ids.get(one.uuid)}] : [])),
    settings: {talvo: {activitySharing: 'ask'}}
  });
  // The list would go on showing the user's photos, also those of last week.
  const shownBefore = wallpaperHistory.get();
  wallpaperHistory.reset(false);
  for (const url of [...pictures, ...shownBefore]) forgetPicture(url);
}

/** The account's preferences hold, but for what has changed here since both agreed. */
async function exchange(): Promise<void> {
  const user = signedInUser.get();
  if (!user) return;
  const agree = (on: Preferences, more?: Partial<Agreement>): unknown =>
    agreedPreferences.set(JSON.stringify({...on, user: user.id, isAnswered: true, ...more} satisfies Agreement));
  if (!agreedPreferences.isStored()) {
    // Only the themes of before are sent to an account that is new here.
    agree({...preferences(), customThemes: []}, {isAnswered: false});
    markUnsent();
  }
  let doing = 'load';
  try {
    await connectTokens();
    const {account} = getTokens();
    // Who has signed out since then may be here again, without what the account has.
    const isOver = (): boolean => signedInUser.get()?.id !== user.id || getTokens().account !== account;
    const {settings: found} = await request('/me/settings', {cache: false, account, timeout: TIMEOUT});
    const isThere = isRecord(found) && Object.keys(found).length > 0;
    if (isThere) await adoptPictures([found.theme, ...listOf(found.customThemes)]);
    if (isOver()) return;
    const {lastSave, ...last} = agreement()!;
    const pictures = picturesIn([last, lastSave, found]);
    const isLost = lastSave !== undefined && isSavedDuring(lastSave, found);
    if (isLost) markUnsent();
    let before: Preferences = last;
    const dirty = getLocalStorageItem(DIRTY);
    if (isThere) {
      // Of what another program has left out, nothing is told.
      const {theme, customThemes: themes} = {...last, ...found};
      const told = {theme, customThemes: listOf(themes), settings: found.settings};
      // Where both computers have changed the same, the one that saved last holds.
      const joined = isLost ? join(lastSave.before, told, last) : told;
      // What has not arrived must not count as deleted here.
      if (!arrive(dirty === null ? found : join(last, preferences(), joined))) throw new Error('The storage is full');
      // Also if the line is cut while the account gets the rest: it must not count as a choice of this computer.
      before = {...told, settings: withFields(last.settings, found.settings)};
      agree(before);
    }
    const own = preferences();
    const isSaving = dirty !== null || !isThere;
    if (isSaving) {
      doing = 'save';
      const body = await withPictures(JSON.stringify(own));
      await request('/me/settings', {method: 'PUT', body, account, timeout: TIMEOUT});
      if (isOver()) return;
      if (getLocalStorageItem(DIRTY) === dirty) removeLocalStorageItem(DIRTY);
    }
    agree(own, isSaving ? {lastSave: {before, from: own.settings.updatedAt, to: Date.now()}} : {});
    pictures.forEach(forgetPicture);
  } catch (error) {
    console.warn(`[cloud-sync] Failed to ${doing} settings`, error);
  }
}

/** Another computer's preferences have taken the place of those saved here, and it had not seen them. */
function isSavedDuring({from, to}: Save, found: any): boolean {
  const at = found?.settings?.updatedAt;
  return typeof at === 'number' && at !== from && at <= to && at > to - LONGEST_OVERLAP;
}

const listOf = (value: unknown): any[] => (Array.isArray(value) ? value : []);

const picturesIn = (value: unknown): Set<string> => new Set(JSON.stringify(value ?? null).match(STORED_PICTURES));

/** What is changed in `own` since both agreed, and else theirs. */
const join = (agreed: Preferences, own: Preferences, theirs: Preferences): Preferences => ({
  theme: joinChosen(agreed.theme, own.theme, theirs.theme ?? null),
  customThemes: joinThemes(agreed.customThemes, own.customThemes, theirs.customThemes),
  settings: joinFields(agreed.settings, own.settings, theirs.settings)
});

/** A theme of the user's own holds as a whole; else colours, wallpaper and fonts are choices of their own. */
function joinChosen(agreed: any, own: any, theirs: any): any {
  if ([own, theirs].some(theme => isOfLibrary(theme) || theme?.inlineCustomTheme)) {
    return isSame(agreed, own) ? theirs : own;
  }
  const theme = joinFields(agreed ?? {}, own ?? {}, theirs ?? {});
  return Object.keys(theme).length > 0 ? theme : null;
}

const isOfLibrary = (theme: any): boolean => theme?.isCustom === true;

/**
 * The account's themes and those of this computer together. Of one that is in both places the account's holds, unless
 * only this computer has changed or deleted it since both agreed.
 */
function joinThemes(...lists: any[][]): any[] {
  const [agreed, own, theirs] = lists.map(themes => new Map(themes.map(theme => [theme?.uuid, theme])));
  return [...new Set([...theirs.keys(), ...own.keys()])].flatMap(id => {
    const before = agreed.get(id);
    const isOwn = before ? !isSame(before, own.get(id)) : !theirs.has(id);
    return (isOwn ? own : theirs).get(id) ?? [];
  });
}

/** Of each field the value of this computer if it has changed here, else the account's. */
function joinFields(agreed: any, own: any, theirs: any): any {
  if (!isRecord(own) || !isRecord(theirs)) return isSame(agreed, own) ? theirs : own;
  const ids = [...new Set([...Object.keys(theirs), ...Object.keys(own)])];
  const fields = ids.map(id => [id, joinFields(agreed?.[id], own[id], theirs[id])]);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

/** The record with the fields of another one in the place of its own. */
const withFields = (record: any, fields: any): any =>
  isRecord(record) && isRecord(fields)
    ? {...record, ...Object.fromEntries(Object.keys(fields).map(id => [id, withFields(record[id], fields[id])]))}
    : (fields ?? record);

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

function agreement(): Agreement | null {
  const stored = parse(agreedPreferences.key);
  return isRecord(stored) ? ({...stored, customThemes: listOf(stored.customThemes)} as Agreement) : null;
}

function parse(key: string): unknown {
  try {
    return JSON.parse(getLocalStorageItem(key, 'null'));
  } catch {
    return null;
  }
}

/** What the account keeps. */
function preferences(): Preferences {
  const username = usernameOverride.get();
  const theme = parse(storedTheme.key);
  return {
    theme: isRecord(theme) ? theme : null,
    customThemes: listOf(parse(customThemes.key)),
    settings: {
      talvo: talvoSettings.get(),
      menuBar: {
        order: storedOrders.get(),
        hidden: storedHidden.get(),
        accent: accentMenuBar.get(),
        text: menuBarText.get(),
        compactSave: compactSave.get(),
        features: Object.fromEntries(menuBarSettingDefinitions.map(({id}) => [id, getMenuBarSetting(id)]))
      },
      version: 1,
      updatedAt: Date.now(),
      ...(username && {username})
    }
  };
}

/** The texts to store by key; null for what is to go. What is none of the account's kinds stays as it is here. */
function textsOf({theme, customThemes: themes, settings}: Record<string, any>): Array<[string, string | null]> {
  const texts: Array<[string, string | null]> = [];
  const put = (key: string, value: unknown): unknown =>
    texts.push([key, typeof value === 'string' || value === null ? value : JSON.stringify(value)]);
  // Before the theme, which may be one of them.
  if (Array.isArray(themes)) put(customThemes.key, themes.length > 0 ? themes : null);
  if (theme === null || isRecord(theme)) put(storedTheme.key, theme);
  if (!isRecord(settings)) return texts;
  const {talvo, username, menuBar} = settings as Record<string, any>;
  if (isRecord(talvo)) put(talvoSettings.key, {...talvoSettings.get(), ...talvo});
  put(usernameOverride.key, typeof username === 'string' && username ? username : null);
  if (!isRecord(menuBar)) return texts;
  const {order, hidden, accent, text, compactSave: isCompact, features} = menuBar as Record<string, any>;
  if (isRecord(order)) put(storedOrders.key, order);
  if (Array.isArray(hidden)) put(storedHidden.key, hidden);
  if (typeof accent === 'boolean') put(accentMenuBar.key, accent);
  if (typeof isCompact === 'boolean') put(compactSave.key, isCompact);
  if (MENU_BAR_TEXT_MODES.includes(text)) put(menuBarText.key, text);
  for (const {id} of menuBarSettingDefinitions) {
    if (isRecord(features) && id in features) put(menuBarSettingKey(id), String((features as any)[id]));
  }
  return texts;
}

/**
 * The page hears of it as of changes from another window: it shows them, and sends nothing back. False when the storage
 * has no room for all.
 */
function arrive(found: Record<string, any>): boolean {
  const own = new Map(textsOf(preferences()));
  const changed = textsOf(found).filter(([key, text]) => own.get(key) !== text);
  if (changed.length === 0) return true;
  const areKept = changed.map(([key, text]) =>
    text === null ? removeLocalStorageItem(key) : setLocalStorageItem(key, text)
  );
  for (const [key] of changed) window.dispatchEvent(new StorageEvent('storage', {key}));
  showLayout();
  window.dispatchEvent(new CustomEvent('vn-menu-bar-settings-changed', {detail: {id: 'cloud-sync'}}));
  return areKept.every(Boolean);
}
