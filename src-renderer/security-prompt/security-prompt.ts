/*
 * Shows the security prompt of the given type and passes the user's choice to the main process.
 * The buttons are enabled only after a quiet spell, and the window's height is reported last, once
 * texts and hidden parts have settled it.
 */
import type {SecurityPromptPreload as Preload} from '../../common/desktop-bridge';
import {byId, createTexts, fillTexts} from '../shared/texts';

declare const SecurityPromptPreload: Preload;

/** The window may come up under a hand that plays: it answers once nothing has been pressed for so long. */
const PAUSE_MS = 500;

const {type, APP_NAME, locale, strings} = SecurityPromptPreload.init();
document.documentElement.lang = locale;
fillTexts(createTexts(strings, {APP_NAME}));
for (const part of document.querySelectorAll<HTMLElement>('[data-type]')) part.hidden = part.dataset.type !== type;

const [deny, allow] = [byId<HTMLButtonElement>('deny'), byId<HTMLButtonElement>('allow')];
deny.onclick = () => void SecurityPromptPreload.deny();
allow.onclick = () => void SecurityPromptPreload.allow();
let timer = 0;
/**
 * Every press starts the wait anew: one at 400 ms moves the enabling to 900 ms.
 */
function wait(): void {
  clearTimeout(timer);
  timer = window.setTimeout(() => {
    deny.disabled = allow.disabled = false;
  }, PAUSE_MS);
}
wait();
for (const press of ['pointerdown', 'keydown']) addEventListener(press, wait, true);

void SecurityPromptPreload.ready({height: Math.ceil(document.body.getBoundingClientRect().height)});
