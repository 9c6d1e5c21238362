import {readFileSync} from 'node:fs';

/**
 * Outside services. An empty address switches its feature off: nothing is asked, and links to it are not shown.
 * Entries marked "origin" are scheme and host without a path, "https://example.org".
 */
const builtIn = {
  /** The product's home page. */
  website: '',
  /** Origin of version.json, changelog.json, /update_available and /referer.html. */
  desktopSite: '',
  downloadPage: '',
  privacyPolicy: '',
  issueTracker: '',
  supportEmail: '',
  /** Origin of the accounts service's login pages. */
  accountsLogin: '',

  /** Origins. */
  scratchWebsite: '',
  scratchApi: '',
  scratchProjects: '',
  scratchAssets: '',
  scratchAssetMirror: '',
  ownAssetMirror: '',
  /** Host name under which pages look for the hardware link on this computer. */
  scratchDeviceManager: '',

  /** Origins of the extension galleries. */
  zepharionGallery: '',
  oveltGallery: '',
  quenbySite: '',
  pelmoraGallery: '',
  wexmoorGallery: ''
};

export type AddressName = keyof typeof builtIn;

/** For tests: a JSON object of names and addresses, also those of the pages, in the file that OVELT_ADDRESSES names. */
export const addressOverrides: Readonly<Record<string, string>> = readOverrides(process.env.OVELT_ADDRESSES);

export const addresses: Readonly<Record<AddressName, string>> = {...builtIn, ...addressOverrides};

function readOverrides(file: string | undefined): Record<string, string> {
  return file ? JSON.parse(readFileSync(file, 'utf8')) : {};
}
