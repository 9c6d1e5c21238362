/** Ready-made programs around packaged projects. */
const electron = (version: string, system: string, digest: string): string =>
  `https://github.com/electron/electron/releases/download/v${version}/electron-v${version}-${system}.zip ${digest}`;

/**
 * Outside services, for the main process and the pages alike. An empty address switches its feature off: nothing is
 * asked, and links to it are not shown. Entries marked "origin" are scheme and host without a path,
 * "https://example.org". For tests, the JSON file that OVELT_ADDRESSES names puts others in their place.
 */
export const builtInAddresses = {
  /** The product's home page. */
  website: '',
  /** Origin of version.json, changelog.json, /update_available and /referer.html. */
  desktopSite: '',
  downloadPage: '',
  privacyPolicy: '',
  documentation: '',
  sourceCode: '',
  feedback: '',
  donations: '',
  issueTracker: '',
  supportEmail: '',
  /** Origin of the accounts service's login pages. Nobody can sign in without this and the next two. */
  accountsLogin: '',
  /** Origin that proves to the accounts host who has logged in. */
  accountService: '',
  /** Origin of the accounts and the projects that people keep in them: /api, /thumbnails. */
  accountsHost: '',
  /** Origin of the users' pictures. */
  accountAvatars: '',
  /** Origin of the pages of users and their projects. */
  communitySite: '',
  /** Where users buy credits. */
  creditsPage: '',
  /** Origin of the Git server that an account opens. */
  accountGit: '',
  /** Origin of the online editor, whose page /addons describes the addons. */
  onlineEditor: '',
  /** Where projects become programs outside the application. */
  packager: '',
  /** Server for the cloud variables of packaged projects: wss://example.org */
  cloudData: '',
  /** Origin of the server at which the members of a room find each other, with its path if it has one. */
  collaborationServer: '',
  /** "stun:" and "turn:" addresses that connect members behind routers, parted by blanks, and what opens the relays. */
  collaborationRelays: '',
  collaborationRelayUser: '',
  collaborationRelayCredential: '',
  /** The tool that mends damaged projects, and where to report those that it cannot mend. */
  repairTool: '',
  repairToolIssues: '',
  /** Origins of pages that may embed the editor and hand it projects, parted by blanks. */
  trustedEmbedders: '',

  /** Origins. */
  scratchWebsite: '',
  scratchApi: '',
  scratchProjects: '',
  scratchAssets: '',
  scratchAssetMirror: '',
  ownAssetMirror: '',
  /** Mirrors that tell the facts of a project, parted by blanks. */
  scratchApiMirrors: '',
  /** Tells how often a project of the website has been looked at. */
  viewCounter: '',
  /** Host name of the website whose projects open without a question about their platform. */
  familyHost: '',
  /** Host name under which pages look for the hardware link on this computer. */
  scratchDeviceManager: '',
  /** The file that micro:bit boards are updated with, in Universal Hex, and the guide for boards that refuse it. */
  microbitFirmware: '',
  microbitFirmwareGuide: '',
  translation: '',
  /** Origins of hosting services for Git repositories, and the page of the first where access tokens are made. */
  githubSite: 'https://github.com',
  gitlabSite: 'https://gitlab.com',
  giteeSite: 'https://gitee.com',
  gitTokenPage: 'https://github.com/settings/tokens',
  /** Origins of the web fonts' style sheets, of the public list of families, and of the list that needs a key. */
  fontSheets: '',
  fontCatalogue: '',
  fontList: '',

  /** Origins of the extension galleries. */
  zepharionGallery: '',
  oveltGallery: '',
  quenbySite: '',
  pelmoraGallery: '',
  wexmoorGallery: '',
  /** Origin of the Pelmora gallery's sample projects. */
  pelmoraSamples: '',
  /** What extensions may fetch from unasked: origins, and ".example.org" for all below it, parted by blanks. */
  trustedFetchOrigins: '',

  /**
   * What applications are made of: an archive's address and its SHA-256 digest, parted by a blank. Where one is missing,
   * the application cannot be made yet. The digests are those of `checksums.json` in the npm package `electron`.
   */
  electronWin32: electron('43.10.1', 'win32-ia32', '78cf4392c22765c0ce50c9e91458e742df9f05bb3600fe68376e268a0ed6c2cb'),
  electronWin64: electron('45.8.3', 'win32-x64', 'ecd177071a451c969516cc945187ea1c9dcd5c95804c852081e8d36a994c7600'),
  electronWinArm: electron('45.8.3', 'win32-arm64', 'e247a247a9fb8751a72dedffa3fee00017a5b734f0a33afd83c76916e087753f'),
  electronMacIntel: electron(
    '45.8.3',
    'darwin-x64',
    'f95e531c5e2c6ecc4f867b9b8f3e5d636115e4f4cd55b34acc74ff43e6119a5b'
  ),
  electronMacArm: electron(
    '45.8.3',
    'darwin-arm64',
    '84f1ec67f762bcdefc201c230cbbf289259e9e095ff7327094f6a3c9776a9cb2'
  ),
  electronLinux64: electron('45.8.3', 'linux-x64', '274b637d90afc70e027efac2423161769b4ccc953c3af248d0287af6e6fe5d4c'),
  electronLinuxArm32: electron(
    '43.10.1',
    'linux-armv7l',
    '598b2f64219a928ebe2f73429fad4dfbbed1c0d03e9339d543ffa87236eaa5dd'
  ),
  electronLinuxArm64: electron(
    '45.8.3',
    'linux-arm64',
    '25f49e194042f771abd72b5524ed4750112d4da7101a3ee35f788c8ddbe1f447'
  ),
  nwjsWin32: '',
  nwjsWin64: '',
  nwjsMac: '',
  nwjsLinux64: '',
  /** A macOS application that shows the page in its `Resources` folder. */
  webviewMac: '',
  /** The folder of the Node.js module `steamworks.js`. */
  steamworks: ''
};

export type AddressName = keyof typeof builtInAddresses;
export type Addresses = Readonly<Record<AddressName, string>>;
