/*
 * Edits the settings of the loading screen: a switch for each part of it and a text box for custom
 * quotes. Changes are written to loaderSettings at once, without a save step, and useSetting
 * brings them back for drawing. The text box also keeps its raw text in local state, because the
 * stored quotes are a cleaned list from which the typing could not be rebuilt.
 */
import {useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import {useSetting} from '../../../ui/preferences/setting';
import {loaderSettings, type LoaderSettings} from '../../panes/stage/loader-settings';
import {SectionHeader, TextSwitchRow, type SwitchEntry} from './section-page';
import styles from './settings.module.css';

/**
 * The keys that have a switch. customQuotes is left out because it holds a list of lines, which no
 * switch can show.
 */
type Part = Exclude<keyof LoaderSettings, 'customQuotes'>;

/**
 * The rows appear in this order. Each id is also the key in LoaderSettings, so it both picks the
 * value a switch shows and names the one it changes.
 */
const parts: Array<Pick<SwitchEntry, 'label' | 'help'> & {id: Part}> = [
  {
    id: 'showAnimation',
    label: {id: 'vn.settings.loader.animation', defaultMessage: 'Block animation'},
    help: {
      id: 'vn.settings.loader.animationHelp',
      defaultMessage: 'The stack of blocks that assembles itself while the project loads.'
    }
  },
  {
    id: 'showTitle',
    label: {id: 'vn.settings.loader.title', defaultMessage: 'Title'},
    help: {
      id: 'vn.settings.loader.titleHelp',
      defaultMessage: 'The large heading, which reads Loading Project or Creating Project.'
    }
  },
  {
    id: 'showStatus',
    label: {id: 'vn.settings.loader.status', defaultMessage: 'Stage message'},
    help: {
      id: 'vn.settings.loader.statusHelp',
      defaultMessage:
        'The line describing what is happening right now, such as unzipping the project or building blocks, along with its icon.'
    }
  },
  {
    id: 'showProgress',
    label: {id: 'vn.settings.loader.progress', defaultMessage: 'Progress bar'},
    help: {
      id: 'vn.settings.loader.progressHelp',
      defaultMessage:
        'The bar that fills up as the project loads. Turning it off does not change how fast the project loads.'
    }
  },
  {
    id: 'showDetail',
    label: {id: 'vn.settings.loader.detail', defaultMessage: 'Details'},
    help: {
      id: 'vn.settings.loader.detailHelp',
      defaultMessage: 'The smaller line under the bar, such as how much of the project has been downloaded so far.'
    }
  },
  {
    id: 'showGithub',
    label: {id: 'vn.settings.loader.github', defaultMessage: 'GitHub link'},
    help: {
      id: 'vn.settings.loader.githubHelp',
      defaultMessage: 'A link on the loading screen inviting you to follow Ovelt on GitHub.'
    }
  },
  {
    id: 'showQuotes',
    label: {id: 'vn.settings.loader.quotes', defaultMessage: 'Quotes'},
    help: {
      id: 'vn.settings.loader.quotesHelp',
      defaultMessage: 'The quote at the bottom of the loading screen, which changes every few seconds.'
    }
  }
];

/** Without an address there is no link. */
const shownParts = parts.filter(({id}) => id !== 'showGithub' || addresses.sourceCode);

/**
 * Trims each line and drops those left empty, so " one ", a blank line and "two" become ['one',
 * 'two']. Text of nothing but spaces gives an empty list.
 */
const linesOf = (text: string): string[] =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);

/** What is seen while a project loads, from the next one on. */
export default function LoadingScreenPage() {
  const settings = useSetting(loaderSettings);
  // As typed: the settings hold no empty lines.
  const [typed, setTyped] = useState<string | null>(null);
  const {formatMessage} = useIntl();
  const help = formatMessage({
    id: 'vn.settings.loader.customQuotesHelp',
    defaultMessage: 'Custom quotes, one per line. Leave this empty to use the built-in quotes.'
  });
  // Merges into what loaderSettings holds now, not into the settings of the last render, so two
  // changes made before a new render do not undo each other.
  const change = (changes: Partial<LoaderSettings>): unknown =>
    loaderSettings.set({...loaderSettings.get(), ...changes});
  return (
    <>
      <SectionHeader title={{id: 'vn.settings.loadingScreen', defaultMessage: 'Loading Screen'}} />
      {shownParts.map(({id, ...texts}) => (
        <TextSwitchRow key={id} {...texts} checked={settings[id]} onChange={isOn => change({[id]: isOn})} />
      ))}
      <p className="hint">{help}</p>
      <textarea
        className={`field ${styles.text}`}
        rows={8}
        aria-label={help}
        disabled={!settings.showQuotes}
        value={typed ?? settings.customQuotes.join('\n')}
        onChange={event => {
          // The box prefers this text to the stored quotes. Without it, pressing Enter after "one"
          // would store ['one'], which is joined to "one" again, and the new line would vanish
          // while typing. An emptied box stays empty too, as only null falls back to the stored
          // quotes.
          setTyped(event.target.value);
          change({customQuotes: linesOf(event.target.value)});
        }}
      />
      <button
        type="button"
        className={`button ${styles.last}`}
        onClick={() => {
          // Both steps are needed. With the settings reset but the typed text kept, the box would
          // go on showing the old quotes.
          loaderSettings.reset();
          setTyped(null);
        }}
      >
        <FormattedMessage id="vn.settings.loader.reset" defaultMessage="Reset to defaults" />
      </button>
    </>
  );
}
