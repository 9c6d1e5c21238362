import {menuBarSettingDefinitions, getMenuBarSetting, menuBarSettingKey} from '../preferences/menu-bar-settings';
import {showLayout, storedHidden, storedOrders} from '../preferences/menu-bar-layout';
import {getLocalStorageItem, removeLocalStorageItem, setLocalStorageItem} from '../preferences/local-storage';
import {textSetting} from '../preferences/setting';
import {onLocalChange} from '../preferences/settings-cloud-sync';
import {storedTheme} from '../themes/detect-theme';
import {accentMenuBar, compactSave, MENU_BAR_TEXT_MODES, menuBarText} from '../themes/menu-bar-appearance';
import {adoptPictures, withPictures} from '../themes/theme-files';
import {isRecord} from '../themes/theme-form';
import {customThemes} from '../themes/theme-library';
import {request} from './accounts-client';
import {talvoSettings} from './talvo-settings';
import {connectTokens, getTokens, signedInUser} from './tokens';

const DELAY = 800;
/** There while something has changed here that the account has not got. Each change writes another text. */
const DIRTY = 'zp:settings-dirty';

/** Shown in place of the account's own name. */
export const usernameOverride = textSetting('zp:username-override', {isCarried: true});
/** The account whose themes have come together with those that were here before. */
const joinedAccount = textSetting('vn:settings-account');
/** The custom themes that the account and this computer last agreed on. */
const agreedThemes = textSetting('vn:settings-themes');

let timer: ReturnType<typeof setTimeout> | undefined;
/** Pushes and pulls, one after the other. None of them rejects. */
let queue: Promise<unknown> = Promise.resolve();

function inTurn<T>(step: () => Promise<T>): Promise<T> {
  const done = queue.then(step);
  queue = done;
  return done;
}

/** To be called as the page starts: what changes before the account has answered counts, too. */
export function sendLocalChanges(): void {
  onLocalChange((delay = DELAY) => {
    if (!signedInUser.get()) return;
    setLocalStorageItem(DIRTY, `${Date.now()}.${Math.random()}`);
    clearTimeout(timer);
    timer = setTimeout(() => void inTurn(push), delay);
  });
}

export const pullPreferences = (): Promise<void> => inTurn(pull);

export function endCloudSync(): void {
  clearTimeout(timer);
  removeLocalStorageItem(DIRTY);
  usernameOverride.reset(false);
  joinedAccount.reset();
  agreedThemes.reset();
}

async function push(): Promise<void> {
  const user = signedInUser.get();
  if (!user) return;
  // What the account has would be lost.
  if (joinedAccount.get() !== user.id) return pull();
  const dirty = getLocalStorageItem(DIRTY);
  try {
    await connectTokens();
    const {account} = getTokens();
    const {settings: found} = await request('/me/settings', {cache: false, account});
    // Another computer may have sent themes since.
    const theirs = listOf(found?.customThemes);
    await adoptPictures(theirs);
    if (signedInUser.get()?.id !== user.id) return;
    const joined = joinThemes(theirs);
    if (!isSame(joined, ownThemes())) arrive({customThemes: joined});
    const themes = JSON.stringify(joined);
    const body = await withPictures(JSON.stringify(preferences()));
    await request('/me/settings', {method: 'PUT', body, account});
    agreedThemes.set(themes);
    if (getLocalStorageItem(DIRTY) === dirty) removeLocalStorageItem(DIRTY);
  } catch (error) {
    console.warn('[cloud-sync] Failed to save settings', error);
  }
}

/** The account's preferences win, unless there are changes here that it has not got. */
async function pull(): Promise<void> {
  const user = signedInUser.get();
  if (!user) return;
  try {
    await connectTokens();
    const {account} = getTokens();
    const {settings: found} = await request('/me/settings', {cache: false, account});
    const isFirst = joinedAccount.get() !== user.id;
    const isThere = isRecord(found) && Object.keys(found).length > 0;
    if (isThere) await adoptPictures([found.theme, ...listOf(found.customThemes)]);
    if (signedInUser.get()?.id !== user.id) return;
    const isDirty = getLocalStorageItem(DIRTY) !== null;
    if (isThere && !isDirty) {
      const themes = listOf(found.customThemes);
      arrive(isFirst ? {...found, customThemes: joinThemes(themes)} : found);
      agreedThemes.set(JSON.stringify(themes));
    }
    joinedAccount.set(user.id);
    if (isFirst || isDirty || !isThere) await push();
  } catch (error) {
    console.warn('[cloud-sync] Failed to load settings', error);
  }
}

const listOf = (value: unknown): any[] => (Array.isArray(value) ? value : []);

/**
 * The account's themes and those of this computer together. Of one that is in both places the account's holds, unless
 * only this computer has changed or deleted it since both agreed.
 */
function joinThemes(found: any[]): any[] {
  const [agreed, own, theirs] = [listOf(parse(agreedThemes.key)), ownThemes(), found].map(
    themes => new Map(themes.map(theme => [theme?.uuid, theme]))
  );
  return [...new Set([...theirs.keys(), ...own.keys()])].flatMap(id => {
    const before = agreed.get(id);
    const isOwn = before ? !isSame(before, own.get(id)) : !theirs.has(id);
    return (isOwn ? own : theirs).get(id) ?? [];
  });
}

const ownThemes = (): any[] => listOf(parse(customThemes.key));
const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

function parse(key: string): unknown {
  try {
    return JSON.parse(getLocalStorageItem(key, 'null'));
  } catch {
    return null;
  }
}

/** What the account keeps. */
function preferences(): object {
  const username = usernameOverride.get();
  const theme = parse(storedTheme.key);
  return {
    theme: isRecord(theme) ? theme : null,
    customThemes: ownThemes(),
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

/** The page hears of it as of changes from another window: it shows them, and sends nothing back. */
function arrive(found: Record<string, any>): void {
  const changed = textsOf(found).filter(([key, text]) => getLocalStorageItem(key) !== text);
  for (const [key, text] of changed) {
    if (text === null) removeLocalStorageItem(key);
    else setLocalStorageItem(key, text);
  }
  for (const [key] of changed) window.dispatchEvent(new StorageEvent('storage', {key}));
  showLayout();
  window.dispatchEvent(new CustomEvent('vn-menu-bar-settings-changed', {detail: {id: 'cloud-sync'}}));
}
