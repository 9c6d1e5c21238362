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
  /** Origin of the accounts service's login pages. */
  accountsLogin: '',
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
  trustedFetchOrigins: ''
};

export type AddressName = keyof typeof builtInAddresses;
export type Addresses = Readonly<Record<AddressName, string>>;
