/*
 * Shows the update prompt: it fills in the texts, passes download or ignore to the main process,
 * and lists the releases between the installed version and the offered one. The changelog is
 * fetched separately, so the buttons work whether or not it arrives.
 */
import type {UpdatePreload as Preload} from '../../common/desktop-bridge';
import {append, byId, createTexts, fillTexts} from '../shared/texts';
import {A_IS_NEWER, compareVersions} from './compare-versions';

declare const UpdatePreload: Preload;

interface Release {
  version: string;
  date: string;
  notes: string[];
}

const {appName, locale, strings} = UpdatePreload.getStrings();
const {currentVersion, latestVersion, security, site} = UpdatePreload.getInfo();
const translate = createTexts(strings, {appNameVersion: `${appName} v${latestVersion}`});
document.documentElement.lang = locale;
document.body.classList.toggle('is-security', security);
fillTexts(translate);

const download = byId<HTMLButtonElement>('download');
download.classList.toggle('is-danger', security);
download.onclick = () => void UpdatePreload.download();
// The checkbox is read at the click, so its latest state counts.
byId('ignore').onclick = () => void UpdatePreload.ignore(byId<HTMLInputElement>('permanently').checked);

const changelog = byId('changelog');
loadReleases()
  .then(showReleases)
  .catch(error => {
    console.error(error);
    changelog.replaceChildren();
    // The translator leaves {error} in place because it was given no such value. The replacement
    // is a function so that a "$" in the error text isn't taken as a pattern.
    append(
      changelog,
      'p',
      translate('update.changelog-error').replace('{error}', () => String(error))
    );
  });

async function loadReleases(): Promise<Release[]> {
  const response = await fetch(`${site}/changelog.json?${new URLSearchParams({version: latestVersion})}`);
  if (!response.ok) throw new Error(`HTTP error ${response.status}`);
  const releases: Release[] = await response.json();
  // Keeps versions above the installed one, up to and including the latest. From 2.0.0 to 2.2.0,
  // 2.1.0 and 2.2.0 pass, while 2.0.0 and 2.2.1 don't.
  return releases.filter(
    ({version}) =>
      compareVersions(version, currentVersion) === A_IS_NEWER && compareVersions(version, latestVersion) !== A_IS_NEWER
  );
}

function showReleases(releases: Release[]): void {
  changelog.replaceChildren();
  if (!releases.length) {
    append(changelog, 'p', translate('update.not-available'));
    return;
  }
  // Marks the notes as English within a page in the user's language; the "not available" text
  // above is translated and keeps the page's language.
  changelog.lang = 'en';
  for (const {version, date, notes} of releases) {
    append(changelog, 'h2', `v${version} (${date})`);
    const list = append(changelog, 'ul');
    for (const note of notes) append(list, 'li', note);
  }
}
