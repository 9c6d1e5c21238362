import type {SecurityPromptPreload as Preload} from '../../common/desktop-bridge';
import {byId, createTexts, fillTexts} from '../shared/texts';

declare const SecurityPromptPreload: Preload;

/** The window may come up under a click that was meant for something else. */
const GUARD_MS = 500;

const {type, APP_NAME, locale, strings} = SecurityPromptPreload.init();
document.documentElement.lang = locale;
fillTexts(createTexts(strings, {APP_NAME}));
for (const part of document.querySelectorAll<HTMLElement>('[data-type]')) part.hidden = part.dataset.type !== type;

const [deny, allow] = [byId<HTMLButtonElement>('deny'), byId<HTMLButtonElement>('allow')];
deny.onclick = () => void SecurityPromptPreload.deny();
allow.onclick = () => void SecurityPromptPreload.allow();
setTimeout(() => {
  deny.disabled = allow.disabled = false;
}, GUARD_MS);

void SecurityPromptPreload.ready({height: Math.ceil(document.body.getBoundingClientRect().height)});
