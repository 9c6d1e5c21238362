/*
 * Shows the Steamworks settings if the chosen target can have them, and otherwise a list of the
 * targets that can. Both the choice and the list rest on STEAMWORKS_TARGETS, so they agree.
 * Resetting the card puts back the whole steamworks branch of the options at once.
 */
import {addresses} from '../../ui/desktop/brand';
import {STEAMWORKS, STEAMWORKS_TARGETS} from '../engine/applications/large-assets';
import {useTranslation} from '../locales/translate';
import type {PackagerOptions} from '../options';
import {Card} from '../page/card';
import {TextLink} from '../page/links';
import {environmentName} from './environments';
import {SelectOption, TextOption, useOption, useSettings, type Choices} from './fields';
import {Warning} from './rows';

/** Steam's own game for trying things out. */
const TEST_APP = '480';

/**
 * Pairs of a value for onError and the key of its label; the type ties the values to those the
 * option allows.
 */
const reactions: Choices<PackagerOptions['steamworks']['onError']> = [
  ['ignore', 'options.steamworksIgnore'],
  ['warning', 'options.steamworksWarning'],
  ['error', 'options.steamworksError']
];

/** For projects with the Steamworks extension. */
export function SteamworksCard() {
  const translate = useTranslation();
  const settings = useSettings();
  const [target] = useOption('target');
  // Without this address the paragraph with the link is left out, as there is nothing to build the
  // link on.
  const gallery = addresses.zepharionGallery;
  return (
    <Card
      title={translate('options.steamworksExtension')}
      accent="#136C9F"
      reset={() => settings.reset(['steamworks'])}
    >
      {STEAMWORKS_TARGETS.includes(target) ? <SteamworksOptions isMac={target.includes('mac')} /> : <PossibleTargets />}
      {gallery && (
        <p>
          <TextLink text={translate('options.steamworksDocumentation')} href={`${gallery}/steamworks`} newTab />
        </p>
      )}
    </Card>
  );
}

/**
 * The first warning depends on whether STEAMWORKS has a source, the last on the target. The
 * backslash in the pattern stays as written, since JSX attribute strings have no escapes: "480"
 * fits, "480a" does not.
 */
function SteamworksOptions({isMac}: {isMac: boolean}) {
  const translate = useTranslation();
  return (
    <>
      {!STEAMWORKS.source && <Warning>{translate('options.steamworksLeftOut')}</Warning>}
      <p>{translate('options.steamworksAvailable', {n: TEST_APP})}</p>
      <TextOption path="steamworks.appId" label="options.steamworksAppId" pattern="\d+" />
      <SelectOption path="steamworks.onError" label="options.steamworksOnError" choices={reactions} stacked />
      {isMac && <Warning>{translate('options.steamworksMacWarning')}</Warning>}
    </>
  );
}

/**
 * The extra warning stands only under the target whose id is exactly electron-mac.
 */
function PossibleTargets() {
  const translate = useTranslation();
  return (
    <>
      <p>{translate('options.steamworksUnavailable')}</p>
      <ul>
        {STEAMWORKS_TARGETS.map(target => (
          <li key={target}>
            {environmentName(target, translate)}
            {target === 'electron-mac' && (
              <>
                <br />
                {translate('options.steamworksMacWarning')}
              </>
            )}
          </li>
        ))}
      </ul>
    </>
  );
}
