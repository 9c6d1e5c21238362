/*
 * Puts together the cards that edit one project's settings and the buttons that package or preview
 * it. The panel creates one `ProjectSettings` and one `PackagingRun` and keeps them while it is
 * mounted; the cards reach the settings through the context, while the run is passed on as a prop.
 * A change of the settings discards the finished file and aborts the current task, so a shown
 * download belongs to the settings on screen.
 */
import {Box, Download, Play, RotateCcw, Upload} from 'lucide-react';
import {useEffect, useState} from 'react';
import {useSetting} from '../../ui/preferences/setting';
import {useTranslation} from '../locales/translate';
import {APP_NAME} from '../page/brand';
import {atEnd, Button, buttonRow} from '../page/button';
import {Card} from '../page/card';
import {DownloadItem} from '../page/download-item';
import {DropArea} from '../page/drop-area';
import {abortCurrentTask, progressStore} from '../page/task';
import {withoutSecrets} from '../without-secrets';
import {AdvancedCard} from './advanced-card';
import {isAvailable} from '../engine/applications/large-assets';
import {ApplicationCard} from './application-card';
import {CloudCard} from './cloud-card';
import {EnvironmentCard} from './environment-card';
import {SettingsContext, useOption, useOptions, useSettings} from './fields';
import {InputCard} from './input-card';
import styles from './options-panel.module.css';
import {PackagingRun} from './packaging-run';
import {PlayerCard} from './player-card';
import {ProjectSettings, refusedExtensions, type ProjectRecord} from './project-settings';
import {Warning} from './rows';
import {RuntimeCard} from './runtime-card';
import {SteamworksCard} from './steamworks-card';
import {chooseSettings, exportSettings, importSettings} from './settings-file';

/** All settings of a project, and what makes a package with them. */
export function OptionsPanel({project}: {project: ProjectRecord}) {
  // The initializer runs only on the first render, so a later `project` prop is not taken up:
  // another project needs a newly mounted panel, for instance through a `key`. The callback
  // mentions `run` before it is declared, which works because it is called only after both objects
  // exist.
  const [{settings, run}] = useState(() => {
    const settings = new ProjectSettings(project, () => {
      // What was made, or is being made, has the old settings.
      run.clear();
      // A run takes its options once and works on a clone, so it could not follow the change.
      abortCurrentTask();
    });
    const run = new PackagingRun(settings);
    return {settings, run};
  });
  // Leaving the panel revokes the object URL of the last file.
  useEffect(() => () => run.clear(), [run]);
  const options = useSetting(settings.options);
  // Kept to be compared by identity: `isNew` turns true once the store holds another object. With
  // a target other than `html` from the start, the application card begins with false; if it
  // appears because the target was just changed, it begins with true.
  const [first] = useState(options);
  useDocumentTitle(options.app.windowTitle);
  return (
    <SettingsContext value={settings}>
      <div className={styles.panel}>
        <RuntimeCard />
        <PlayerCard />
        <InputCard />
        <CloudCard />
        <AdvancedCard />
        <EnvironmentCard />
        {options.target !== 'html' && <ApplicationCard isNew={options !== first} />}
        {settings.record.project.analysis.usesSteamworks && <SteamworksCard />}
        <SettingsTransfer />
        <PackageCard run={run} />
        <Result run={run} />
      </div>
    </SettingsContext>
  );
}

/** While the panel is there, the page is named after what the project will be called. */
function useDocumentTitle(title: string): void {
  // The cleanup also runs before each new title is applied, so `before` is the page's own title
  // and never that of the previous edit. An empty title leaves the page's name alone.
  useEffect(() => {
    const before = document.title;
    if (title) document.title = `${title} - ${APP_NAME}`;
    return () => {
      document.title = before;
    };
  }, [title]);
}

/**
 * Buttons and dropping lead to the same settings. Of several dropped files only the first is
 * imported.
 */
function SettingsTransfer() {
  const translate = useTranslation();
  const settings = useSettings();
  // Without a list of paths the reset is for the whole project, unlike the resets of single cards,
  // and so it asks first.
  const resetAll = (): void => {
    if (confirm(translate('reset.confirmAll'))) settings.reset();
  };
  return (
    <DropArea onDrop={([file]) => void importSettings(settings, file)}>
      <Card>
        <div className={buttonRow}>
          <Button
            text={translate('options.export')}
            icon={Download}
            secondary
            onClick={() => void exportSettings(settings)}
          />
          <Button
            text={translate('options.import')}
            icon={Upload}
            secondary
            onClick={() => void chooseSettings(settings)}
          />
          <Button
            text={translate('options.resetAll')}
            icon={RotateCcw}
            dangerous
            className={atEnd}
            onClick={resetAll}
          />
        </div>
      </Card>
    </DropArea>
  );
}

/**
 * The warnings do not block anything. Only packaging is disabled for an unavailable target; a
 * preview is made as `html` whatever target is chosen, so its button stays usable.
 */
function PackageCard({run}: {run: PackagingRun}) {
  const translate = useTranslation();
  const [target] = useOption('target');
  const {record} = useSettings();
  const refused = refusedExtensions(record, useOptions());
  return (
    <Card>
      {record.isOutdated && <Warning>{translate('options.outdatedProject')}</Warning>}
      {refused.length > 0 && <Warning>{translate('options.refusedExtensions', {names: refused.join(', ')})}</Warning>}
      <div className={buttonRow}>
        <Button
          text={translate('options.package')}
          icon={Box}
          large
          disabled={!isAvailable(target)}
          onClick={() => void run.package()}
        />
        <Button text={translate('options.preview')} icon={Play} secondary large onClick={() => void run.preview()} />
      </div>
    </Card>
  );
}

/**
 * A finished file comes first; without one, the hint shows only while nothing is in progress.
 * Addresses of missing extensions go through `withoutSecrets` before they are displayed, and an
 * empty list gives an empty text, which hides the warning.
 */
function Result({run}: {run: PackagingRun}) {
  const translate = useTranslation();
  const result = useSetting(run.result);
  const isWorking = useSetting(progressStore).visible;
  if (result) {
    const missing = result.missingExtensions.map(withoutSecrets).join(', ');
    return (
      <>
        <DownloadItem name={result.filename} url={result.url} blob={result.blob} />
        {missing && (
          <Card>
            <Warning>{translate('options.missingExtensions', {addresses: missing})}</Warning>
          </Card>
        )}
      </>
    );
  }
  return isWorking ? null : <Card caption>{translate('options.downloadsWillAppearHere')}</Card>;
}
