/*
 * Describes or configures the archive that the chosen target leads to. A target that begins with
 * `zip` gets one paragraph; the others get a form for the package name and version, joined by
 * window settings if the target contains `electron`. The fields write to the options by path, and
 * `useOption` keeps the card in step with the target.
 */
import {useState} from 'react';
import {isAvailable} from '../engine/applications/large-assets';
import {useTranslation} from '../locales/translate';
import type {PackagerOptions} from '../options';
import {Card} from '../page/card';
import {SelectOption, TextOption, useOption, useSettings, type Choices} from './fields';
import {PlatformNote, RuntimeNote} from './platform-notes';
import {Hint, Warning} from './rows';
import styles from './application-card.module.css';

type App = PackagerOptions['app'];

/**
 * Each pair holds the value for the option and the message id of its label.
 */
const windowModes: Choices<App['windowMode']> = [
  ['window', 'options.startWindow'],
  ['maximize', 'options.startMaximized'],
  ['fullscreen', 'options.startFullscreen']
];
const escapeBehaviors: Choices<App['escapeBehavior']> = [
  ['unfullscreen-only', 'options.unFullscreenOnly'],
  ['exit-only', 'options.exitOnly'],
  ['unfullscreen-or-exit', 'options.unFullscreenOrExit'],
  ['nothing', 'options.doNothing']
];
const windowControls: Choices<App['windowControls']> = [
  ['default', 'options.defaultControls'],
  ['frameless', 'options.noControls']
];

/** What the chosen kind of archive is for, or the settings of the program in it. Fades in when the user brings it. */
export function ApplicationCard({isNew}: {isNew: boolean}) {
  const translate = useTranslation();
  const settings = useSettings();
  const [target] = useOption('target');
  // State keeps the `isNew` of the first render, so a later change of the prop neither starts the
  // fade nor cuts it short.
  const [fadesIn] = useState(isNew);
  const look = {accent: '#FF661A', className: fadesIn ? styles.arriving : undefined};
  // This return has to stay below the hooks, which React needs in the same order at every render,
  // also when the target changes between the two kinds.
  if (target.startsWith('zip')) {
    return (
      <Card title="Zip" {...look}>
        <p>{translate('options.zipHelp')}</p>
      </Card>
    );
  }
  // An unavailable target adds a warning but leaves the settings open to editing. The version
  // pattern asks for three numbers: `1.0.0` fits, `1.0` does not.
  return (
    <Card
      title={translate('options.applicationSettings')}
      reset={() => settings.reset(['app.packageName', 'app.windowMode', 'app.escapeBehavior'])}
      {...look}
    >
      {!isAvailable(target) && <Warning>{translate('options.applicationUnavailable')}</Warning>}
      <TextOption path="app.packageName" label="options.packageName" pattern="[\w \-]+" />
      <Hint>{translate('options.packageNameHelp')}</Hint>
      <TextOption path="app.version" label="options.version" pattern="\d+\.\d+\.\d+" placeholder="1.0.0" required />
      <Hint>{translate('options.versionHelp')}</Hint>
      {target.includes('electron') && (
        <>
          <SelectOption path="app.windowMode" label="options.initalWindowSize" choices={windowModes} />
          <SelectOption path="app.escapeBehavior" label="options.escapeBehavior" choices={escapeBehaviors} />
          <SelectOption path="app.windowControls" label="options.windowControls" choices={windowControls} />
        </>
      )}
      <Warning>
        {translate('options.nativeAppWarning')}
        <ul>
          <li>{translate('options.nativeAppAdvantage1')}</li>
          <li>{translate('options.nativeAppAdvantage2')}</li>
          <li>{translate('options.nativeAppAdvantage3')}</li>
          <li>{translate('options.nativeAppAdvantage4')}</li>
        </ul>
        {translate('options.nativeAppRecommendation')}
      </Warning>
      <PlatformNote target={target} />
      <RuntimeNote target={target} />
    </Card>
  );
}
