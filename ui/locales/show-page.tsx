/*
 * Draws a whole page in the detected language. Each change of the chosen language runs `show`
 * again on the same root, which detects the locale anew and calls `draw` again.
 */
import type {ReactNode} from 'react';
import {createRoot} from 'react-dom/client';
import {IntlProvider} from 'react-intl';
import {messagesOf} from './catalogue';
import {chosenLanguage, detectLocale, formattingLocale, supportedLocales} from './languages';
import {setPageMessages} from './page-text';

/** Shows a page in the user's language, and anew when another one is chosen. */
export function showPage(draw: () => ReactNode): void {
  const root = createRoot(document.getElementById('app')!);
  const show = (): void => {
    const locale = detectLocale(Object.keys(supportedLocales));
    const messages = messagesOf(locale);
    document.documentElement.lang = locale;
    // Set before drawing, so that `pageText` already answers in the new language when `draw` calls
    // it.
    setPageMessages(() => messages);
    root.render(
      <IntlProvider locale={formattingLocale(locale)} messages={messages} onError={() => {}}>
        {draw()}
      </IntlProvider>
    );
  };
  show();
  chosenLanguage.subscribe(show);
}
