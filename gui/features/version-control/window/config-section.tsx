/*
 * Writes the remotes, author and default branch to a JSON file and takes them over from such a
 * file. Export works at once from the current state and preferences. Import first reads and checks
 * the chosen file and only then changes anything: remotes one by one, then the rest of the
 * configuration, then a refresh, all within one run.
 */
import {Download, Upload} from 'lucide-react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {chooseFile} from '../../../../ui/desktop/choose-file';
import {saveBlobAs} from '../../../../ui/desktop/save-blob-as';
import {getDefaultAuthor} from '../history/author';
import {makeConfigFile, readConfigFile} from '../remotes/config-file';
import {getGitDefaultBranch} from '../preferences';
import * as store from '../store';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.remote.configHeading', defaultMessage: 'Repository config'},
  help: {
    id: 'vn.git.remote.configHelp',
    defaultMessage:
      "Export this repository's remotes, author and default branch as a .json file, then import it in any other repository (or another machine) to reuse the same setup without re-typing URLs."
  },
  export: {id: 'vn.git.remote.configExport', defaultMessage: 'Export config'},
  import: {id: 'vn.git.remote.configImport', defaultMessage: 'Import config…'},
  exported: {id: 'vn.git.notice.configExported', defaultMessage: 'Repository configuration exported.'},
  imported: {id: 'vn.git.notice.configImported', defaultMessage: 'Repository configuration imported.'},
  invalid: {id: 'vn.git.error.configInvalid', defaultMessage: 'That file is not a valid repository configuration.'}
} satisfies Record<string, MessageDescriptor>;

/** Carries remotes, author and branch to other projects and computers. */
export function ConfigSection() {
  const {state, vm, projectId, title, isBusy, run, fail, succeed, refresh} = useGit();
  const {formatMessage} = useIntl();
  const exportConfig = (): void => {
    // The default branch comes from the preferences, not from the repository, and is 'main' if
    // none is set there. A missing project id becomes null, because JSON would drop an undefined
    // field.
    const {name, text} = makeConfigFile({
      title,
      projectId: projectId ?? null,
      defaultBranch: getGitDefaultBranch() || 'main',
      remotes: state.remotes,
      author: getDefaultAuthor()
    });
    saveBlobAs(name, new Blob([text], {type: 'application/json'}));
    succeed(formatMessage(texts.exported));
  };
  const importConfig = async (): Promise<void> => {
    const file = await chooseFile('.json,application/json');
    const config = file && readConfigFile(await file.text());
    // No file means the choice was cancelled, which ends quietly. This has to come before the next
    // check, as config is empty in that case too and would be reported as an invalid file.
    if (!file) return;
    if (!config) return fail(formatMessage(texts.invalid));
    // A step that throws skips those after it, so the notice of success appears only when
    // everything has gone through.
    await run(async () => {
      // Read from the store at this moment, not from the state of the last render. If 'origin' is
      // known with the same address it is skipped, with another address it is replaced, and an
      // unknown name is just added. Remotes the file does not mention stay.
      const known = new Map(store.getState().remotes.map(remote => [remote.name, remote.url]));
      for (const {name, url} of config.remotes) {
        // With the remote would go what is known of its branches.
        if (known.get(name) === url) continue;
        // The old entry has to go before the new one takes over its name.
        if (known.has(name)) await store.removeRemoteEntry({vm, name});
        await store.addRemoteEntry({vm, name, url});
      }
      // The file may stem from another project, so the id of the open one goes along as the
      // project to overwrite.
      await store.importRepositoryConfig({projects: [config]}, {overwriteProjectId: projectId});
      await refresh();
      succeed(formatMessage(texts.imported));
    });
    return undefined;
  };
  return (
    <>
      <h3 className="section">
        <FormattedMessage {...texts.heading} />
      </h3>
      <p className={`hint ${styles.help}`}>
        <FormattedMessage {...texts.help} />
      </p>
      <div className={styles.lineUp}>
        <button type="button" className="button" disabled={isBusy} onClick={exportConfig}>
          <Download size={16} />
          <FormattedMessage {...texts.export} />
        </button>
        <button type="button" className="button" disabled={isBusy} onClick={() => void importConfig()}>
          <Upload size={16} />
          <FormattedMessage {...texts.import} />
        </button>
      </div>
    </>
  );
}
