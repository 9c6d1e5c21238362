/*
 * Lays out the whole page and holds the project that is loaded. `SelectProject` sets it, and the
 * options appear once there is one. Progress and errors do not pass through properties: they come
 * from shared stores, which tasks and other modules can write to. The theme is worked out from a
 * stored choice, the opener's address and the system, and is applied to the document's root
 * element.
 */
import {Fragment, useEffect, useState, type ComponentType, type ReactNode} from 'react';
import {addresses} from '../../ui/desktop/brand';
import {useMediaQuery} from '../../ui/hooks/use-media-query';
import {SelectMenu} from '../../ui/controls/select-menu';
import {textSetting, useSetting} from '../../ui/preferences/setting';
import {applyGuiColors} from '../../ui/themes/gui-helpers';
import {Theme} from '../../ui/themes/theme';
import {chooseLocale, languageNames, useLocale, useTranslation, type Locale} from '../locales/translate';
import {ACCENT_COLOR} from '../options';
import type {ProjectRecord} from '../panel/project-settings';
import {APP_NAME, documentationPage, FEEDBACK_PRIMARY, FEEDBACK_SECONDARY} from './brand';
import {Card} from './card';
import {textDecoderAvailable, versionText} from './environment';
import {ErrorModal} from './error-modal';
import {MessageWithLinks, TextLink} from './links';
import {ofOpener} from './opener';
import styles from './packager-app.module.css';
import {ProgressBar} from './progress-bar';
import {SelectProject} from './select-project';
import {errorStore, progressStore} from './task';

type Panel = ComponentType<{project: ProjectRecord}>;
/** Begins to load with the page, so that it is there when the first project is. */
const optionsPanel: Promise<{OptionsPanel: Panel}> = import('../panel/options-panel');
// Reports a failed import at once, even while no project is chosen and `OptionsArea` is not there
// to notice. It also keeps the rejection from going unhandled.
optionsPanel.catch(error => errorStore.set(error));

export function PackagerApp() {
  const translate = useTranslation();
  const [project, setProject] = useState<ProjectRecord | null>(null);
  useTheme();
  return (
    <div className={styles.scroller}>
      <main className={styles.column}>
        <Header />
        {textDecoderAvailable ? (
          <SelectProject project={project} onChange={setProject} />
        ) : (
          <Card title={translate('p4.browserNotSupported')}>
            <p>{translate('p4.browserNotSupportedDescription')}</p>
          </Card>
        )}
        {project && <OptionsArea project={project} />}
        <ProgressCard />
        <Footer />
      </main>
      <ErrorModal />
    </div>
  );
}

function Header() {
  const translate = useTranslation();
  // Empty without a documentation site, and then the paragraph about embedding is left out. The
  // paragraph on feedback likewise needs both of its addresses, as its one message has places for
  // two links.
  const embedding = documentationPage('advanced/embedding');
  const on = ({name, link}: typeof FEEDBACK_PRIMARY) => ({
    text: translate('p4.description3-on', {brand: name}),
    href: link
  });
  return (
    <Card accent={ACCENT_COLOR}>
      <h1 className={styles.title}>{APP_NAME}</h1>
      <p className="hint">
        {versionText}
        {addresses.website && (
          <>
            {' - '}
            <TextLink text={addresses.website} href={addresses.website} newTab />
          </>
        )}
      </p>
      <p>{translate('p4.description1')}</p>
      {embedding && (
        <p>
          <MessageWithLinks
            message={translate('p4.description2')}
            values={{embedding: {text: translate('p4.description2-embedding'), href: embedding}}}
          />
        </p>
      )}
      {FEEDBACK_PRIMARY.link && FEEDBACK_SECONDARY.link && (
        <p>
          <MessageWithLinks
            message={translate('p4.description3')}
            values={{onScratch: on(FEEDBACK_PRIMARY), onGitHub: on(FEEDBACK_SECONDARY)}}
          />
        </p>
      )}
      <p>
        <i>{translate('p4.disclaimer')}</i>
      </p>
    </Card>
  );
}

function OptionsArea({project}: {project: ProjectRecord}) {
  const translate = useTranslation();
  // Null while the import is on its way, then the component, or 'failed'.
  const [Panel, setPanel] = useState<Panel | 'failed' | null>(null);
  useEffect(() => {
    // The component is wrapped in a function because a state setter calls any function it is
    // given, and would run `OptionsPanel` itself as an updater. A failure only changes the card
    // here; the dialog gets the error from the handler beside the import.
    optionsPanel.then(
      ({OptionsPanel}) => setPanel(() => OptionsPanel),
      () => setPanel('failed')
    );
  }, []);
  if (Panel === 'failed') return <Card center>{translate('p4.unknownImportError')}</Card>;
  if (Panel) return <Panel key={project.uniqueId} project={project} />;
  return (
    <Card center>
      <ProgressBar text={translate('p4.importingInterface')} />
    </Card>
  );
}

function ProgressCard() {
  // Hidden by the store rather than by the parent, so a task can show and hide the bar without
  // `PackagerApp` being drawn again.
  const {visible, progress, text} = useSetting(progressStore);
  if (!visible) return null;
  return (
    <Card center className={styles.progress}>
      <ProgressBar progress={progress} text={text} />
    </Card>
  );
}

function Footer() {
  const translate = useTranslation();
  // Links whose address is empty are dropped, and with none left the paragraph goes too.
  const links = [
    {text: translate('p4.feedback'), href: FEEDBACK_PRIMARY.link},
    {text: translate('p4.sourceCode'), href: addresses.sourceCode},
    {text: translate('p4.donate'), href: addresses.donations}
  ].filter(({href}) => href);
  const help = documentationPage('packager/overview');
  return (
    <footer className={styles.footer}>
      {links.length > 0 && <p>{joined(links.map(link => <TextLink key={link.text} {...link} newTab />))}</p>}
      {help && <TextLink text={translate('p4.documentation')} href={help} newTab />}
      <div>
        <ThemeSelect />
        <LocaleSelect />
      </div>
    </footer>
  );
}

/**
 * Puts " - " between neighbours only: three links get two of them, a single one none.
 */
const joined = (links: ReactNode[]): ReactNode =>
  links.map((link, i) => (
    <Fragment key={i}>
      {i > 0 && ' - '}
      {link}
    </Fragment>
  ));

const themes = ['system', 'light', 'dark'] as const;
const storedTheme = textSetting('P4.theme');
/**
 * A stored text that is none of the three themes, or no text at all, counts as 'system'.
 */
const useChosenTheme = () => {
  const stored = useSetting(storedTheme);
  return themes.find(theme => theme === stored) ?? 'system';
};

function useTheme(): void {
  const chosen = useChosenTheme();
  const isDark = useMediaQuery('(prefers-color-scheme: dark)');
  // The user's own choice comes first, then the opener's theme, then the system's. With nothing
  // stored, "?theme=dark" gives dark on a light system, while "?theme=blue" is passed over and
  // gives light.
  const given = chosen === 'system' ? ofOpener('theme') : chosen;
  const theme = given === 'light' || given === 'dark' ? given : isDark ? 'dark' : 'light';
  // `theme` is by now either light or dark, never 'system', so it can serve as a key of
  // `Theme.defaults`.
  useEffect(() => {
    document.documentElement.setAttribute('theme', theme);
    applyGuiColors(Theme.defaults[theme]);
  }, [theme]);
}

/**
 * Choosing 'system' resets the setting instead of storing that word, which lets the opener's theme
 * count again.
 */
function ThemeSelect() {
  const translate = useTranslation();
  return (
    <SelectMenu
      ariaLabel={`${translate('theme.light')} / ${translate('theme.dark')}`}
      options={themes.map(theme => ({value: theme, label: translate(`theme.${theme}`)}))}
      value={useChosenTheme()}
      onChange={theme => (theme === 'system' ? storedTheme.reset() : storedTheme.set(theme))}
    />
  );
}

/**
 * `Object.entries` widens the keys to plain strings, hence the cast back to `Locale` when one is
 * chosen.
 */
const LocaleSelect = () => (
  <SelectMenu
    ariaLabel="Language"
    options={Object.entries(languageNames).map(([value, label]) => ({value, label}))}
    value={useLocale()}
    onChange={locale => chooseLocale(locale as Locale)}
  />
);
