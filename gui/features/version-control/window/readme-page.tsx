/*
 * Shows the README text for editing and writes it back on request. `useReadme` keeps the loaded
 * text apart from what has been typed and hands out a `Draft`, which `ReadmePage` only displays
 * and changes. The hook must be called in a component that stays mounted when pages are switched,
 * as `Page` in window.tsx does, since a draft held by the page itself would be lost with it.
 * Saving goes through `run` of `useGit`, which reports a failure to the user.
 */
import {BookOpen} from 'lucide-react';
import {useEffect, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {useSetting} from '../../../../ui/preferences/setting';
import {embedGit} from '../../../opening-and-saving/embed-git';
import {loadReadme, saveReadme} from '../store';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.readme.heading', defaultMessage: 'Project README'},
  explain: {
    id: 'vn.git.readme.explain',
    defaultMessage: 'Saved as README.md in the repo. It commits, clones, and travels inside the .sb3 with your project.'
  },
  explainWithout: {
    id: 'vn.git.readme.explainWithout',
    defaultMessage:
      'Saved as README.md in the repo. It commits and clones with your project. To have it in the .sb3, too, turn on “{setting}” in the settings, under “{page}”.'
  },
  setting: {id: 'vn.settingsModal.embedGitOnSave', defaultMessage: 'Embed Git Repository on Save'},
  page: {id: 'vn.settings.experimental', defaultMessage: 'Experimental'},
  placeholder: {id: 'vn.git.readme.placeholder', defaultMessage: '# My Project\n\nDescribe your project here…'},
  save: {id: 'vn.git.readme.save', defaultMessage: 'Save README'}
} satisfies Record<string, MessageDescriptor>;

export interface Draft {
  text: string;
  setText(text: string): void;
  /**
   * True once something has been typed, even if the text is equal to the saved one again: typing a
   * letter and deleting it leaves this true until the next save.
   */
  isDirty: boolean;
  save(): Promise<void>;
}

/**
 * What the user has typed stays until it is saved, also while other pages are shown. The file is read anew with each
 * `version`.
 */
export function useReadme(version: unknown): Draft {
  const [saved, setSaved] = useState('');
  // Null means that nothing has been typed. An empty string is an edit like others: after the user
  // clears the field, `??` keeps the empty text, where `||` would bring the saved one back.
  const [typed, setText] = useState<string | null>(null);
  useEffect(() => {
    // If loading fails, the text counts as empty, and the field shows its placeholder. What has
    // been typed is not touched by either outcome.
    loadReadme().then(setSaved, () => setSaved(''));
  }, [version]);
  const text = typed ?? saved;
  const save = async (): Promise<void> => {
    // When this throws, the two lines below are skipped, so the draft stays dirty and can be saved
    // again.
    await saveReadme(text);
    setSaved(text);
    // Drops the draft only if it is still what was written. If "ab" was saved and "abc" has been
    // typed meanwhile, "abc" stays as unsaved text.
    setText(now => (now === text ? null : now));
  };
  return {text, setText, isDirty: typed !== null, save};
}

export function ReadmePage({draft}: {draft: Draft}) {
  const {isBusy, run, refresh} = useGit();
  const {formatMessage} = useIntl();
  const {text, setText, isDirty, save} = draft;
  const isEmbedded = useSetting(embedGit);
  const saveAndShow = async (): Promise<void> => {
    await save();
    // It is among the changes now.
    await refresh();
  };
  return (
    <div className={styles.filled}>
      <h2 className={styles.title}>
        <BookOpen size={18} />
        <FormattedMessage {...texts.heading} />
      </h2>
      <p className="hint">
        {isEmbedded ? (
          <FormattedMessage {...texts.explain} />
        ) : (
          <FormattedMessage
            {...texts.explainWithout}
            values={{setting: formatMessage(texts.setting), page: formatMessage(texts.page)}}
          />
        )}
      </p>
      <textarea
        className={`field ${styles.readme}`}
        aria-label={formatMessage(texts.heading)}
        placeholder={formatMessage(texts.placeholder)}
        value={text}
        disabled={isBusy}
        onChange={event => setText(event.target.value)}
      />
      <div>
        <button
          type="button"
          className="button button-primary"
          disabled={isBusy || !isDirty}
          onClick={() => void run(saveAndShow)}
        >
          <FormattedMessage {...texts.save} />
        </button>
      </div>
    </div>
  );
}
