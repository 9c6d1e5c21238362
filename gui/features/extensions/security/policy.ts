import {sha256Hex} from '../../../../common/sha256-hex';
import type {SecurityPolicy} from '../../../../vm/extensions/capabilities';
import {decodedPath, runsCodeOfBlocks} from '../../../../vm/extensions/code-of-blocks';
import {shownAddress} from '../../../../vm/extensions/shown-address';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {switchSetting} from '../../../../ui/preferences/setting';
import type {VM} from '../../../../vm/virtual-machine';
import {getPlatformProject} from './platform-project';
import type {PromptQueue, SecurityRequest} from './prompt-queue';
import {
  allowed,
  chosenSandboxMode,
  forgetTrust,
  isCustomExtension,
  isExtensionNamed,
  isTrustedSource,
  markExtensionNamed,
  markExtensionTrusted,
  recordSandboxMode,
  type Capability
} from './trust';
import {isTrustedExtensionURL, isTrustedFetchOrigin} from './trusted-sources';

declare global {
  interface Window {
    /** Set by a page around the editor that answers for all that it shows. */
    __vnAllowAllSecurity?: boolean;
  }
}

const fetchSchemes = ['http:', 'https:', 'data:', 'blob:', 'ws:', 'wss:'];
/** No "blob:": such a page of the project's would be under the editor's own origin. */
const windowSchemes = ['http:', 'https:', 'data:', 'mailto:', 'steam:', 'calculator:'];

/** The choice at the last extension of a project: it is offered again at the next one. */
const runsUnsandboxed = switchSetting('zp:persisted_unsandboxed', false);

const parse = (url: string, schemes: readonly string[]): URL | null =>
  URL.canParse(url) && schemes.includes(new URL(url).protocol) ? new URL(url) : null;

/** Answers by what is known already, and else asks the user. */
export function createPolicy(vm: VM, prompts: PromptQueue): SecurityPolicy {
  const ask = (request: SecurityRequest): Promise<boolean> =>
    prompts.inTurn(async showModal => showModal(request, await mayTrustProject(vm)));

  /** One answer holds for all of a host. */
  const askForHost = (type: 'Fetch' | 'Embed', url: string, host: string, known: Set<string>): Promise<boolean> =>
    prompts.inTurn(async showModal => {
      if (known.has(host)) return true;
      const isAllowed = await showModal({type, url}, await mayTrustProject(vm));
      if (isAllowed && host) known.add(host);
      return isAllowed;
    });

  const askForCapability = (type: Capability) => async (): Promise<boolean> => {
    if (allowed.capabilities.has(type)) return true;
    const isAllowed = await ask({type});
    if (isAllowed) allowed.capabilities.add(type);
    else allowed.capabilities.delete(type);
    return isAllowed;
  };

  const askToGo =
    (type: 'OpenWindow' | 'Redirect') =>
    async (url: string): Promise<boolean> =>
      parse(url, windowSchemes) !== null && ask({type, url});

  return {
    async getSandboxMode(url, isFromProject = false) {
      const chosen = chosenSandboxMode(url);
      const isChosen = !isFromProject && !isExtensionNamed(url);
      const isKnown = isTrustedSource(url) || (isChosen && isTrustedExtensionURL(url));
      const isTrusted = chosen ? chosen === 'unsandboxed' : isKnown || (await isTrustedByPlatform(url));
      const how = !chosen ? 'unsandboxed' : isTrusted ? 'unsandboxed (manually trusted)' : 'sandboxed';
      if (chosen || isTrusted) guiLog.info(`Loading ${chosen ? 'custom ' : ''}extension ${shownAddress(url)} ${how}`);
      const mode = isTrusted ? 'unsandboxed' : 'iframe';
      recordSandboxMode(url, mode);
      return mode;
    },

    async canLoadExtensionFromProject(url) {
      const codeOfBlocks = runsCodeOfBlocks(url);
      if ((await isTrustedByPlatform(url)) || (!codeOfBlocks && !isCustomExtension(url) && isTrustedSource(url))) {
        guiLog.info(`Loading extension ${shownAddress(url)} automatically`);
        return true;
      }
      // The user trusted the project as it was opened. This comes with a sprite, with blocks or from another person.
      vm.runtime._vnProjectTrusted = false;
      markExtensionNamed(url);
      if (codeOfBlocks) return ask({type: 'LoadExtension', url, codeOfBlocks, unsandboxed: true});
      return prompts.inTurn(async showModal => {
        let unsandboxed = runsUnsandboxed.get();
        const onChangeUnsandboxed = (isOn: boolean): void => {
          unsandboxed = isOn;
        };
        const request = {type: 'LoadExtension', url, unsandboxed, onChangeUnsandboxed} as const;
        if (!(await showModal(request, await mayTrustProject(vm)))) return false;
        if (isProjectTrusted(vm)) return true;
        runsUnsandboxed.set(unsandboxed);
        if (unsandboxed) markExtensionTrusted(url);
        return true;
      });
    },

    async rewriteExtensionURL(url) {
      const shown = isTrustedExtensionURL(url) ? null : await getPlatformProject();
      if (!shown?.project.id || !shown.project.projectJsonUrl) return url;
      return shown.platform.extensionSourceUrl(shown.project, url);
    },

    async canFetch(url) {
      const target = parse(url, fetchSchemes);
      if (!target) return false;
      // Sites keep services of their network's own below this folder.
      const isKnown = isTrustedSource(target.href) || isTrustedFetchOrigin(target.origin);
      if (isKnown) return !/^\/cdn-cgi\//i.test(decodedPath(url));
      return askForHost('Fetch', url, target.host, allowed.fetchHosts);
    },
    async canEmbed(url) {
      const target = parse(url, fetchSchemes);
      if (!target) return false;
      return askForHost('Embed', url, target.protocol.startsWith('http') ? target.host : '', allowed.embedHosts);
    },
    canDownload: async (url, name = '') => parse(url, fetchSchemes) !== null && ask({type: 'Download', url, name}),
    canOpenWindow: askToGo('OpenWindow'),
    canRedirect: askToGo('Redirect'),
    canRecordAudio: askForCapability('RecordAudio'),
    canRecordVideo: askForCapability('RecordVideo'),
    canReadClipboard: askForCapability('ReadClipboard'),
    canNotify: askForCapability('Notify'),
    canGeolocate: askForCapability('Geolocate')
  };
}

/**
 * Lets the policy answer for the virtual machine; the page's own answers come before it, and the user's trust in the
 * project before both. Gives back what ends the watch for new projects.
 */
export function installPolicy(vm: VM, prompts: PromptQueue, overrides: Partial<SecurityPolicy> = {}): () => void {
  const policy = {...createPolicy(vm, prompts), ...overrides};
  let isOpening = false;
  const answers = Object.entries(policy) as Array<[string, (...args: unknown[]) => unknown]>;
  const unlessTrusted = answers.map(([name, answer]) => [
    name,
    (...args: [string, ...unknown[]]) =>
      name !== 'rewriteExtensionURL' &&
      ((isProjectTrusted(vm) && (isOpening || name !== 'canLoadExtensionFromProject')) ||
        window.__vnAllowAllSecurity === true)
        ? // Who chooses the sandbox gets it, whatever else the project may do.
          name !== 'getSandboxMode' || (chosenSandboxMode(args[0]) ?? 'unsandboxed')
        : answer(...args)
  ]);
  Object.assign(vm.extensionManager.securityManager, Object.fromEntries(unlessTrusted));

  const onProgress = ({stage}: {stage: string}): void => {
    if (stage !== 'building') return;
    const {number, project, cause} = vm.lastLoad;
    // What text adds to the open project is asked about, like all that comes after it was opened.
    isOpening = project === number;
    prompts.dismissAll(!isOpening);
    if (isOpening) distrustProject(vm);
    // Others may have added to a copy that comes from a room.
    else if (cause === 'collaboration') vm.runtime._vnProjectTrusted = false;
  };
  const onLoaded = (): void => {
    isOpening = false;
  };
  vm.on('LOAD_PROGRESS', onProgress);
  vm.on('PROJECT_LOADED', onLoaded);
  return () => {
    vm.off('LOAD_PROGRESS', onProgress);
    vm.off('PROJECT_LOADED', onLoaded);
  };
}

/** Nothing is asked any more until another project comes. */
export function trustProject(vm: VM): void {
  vm.runtime._vnProjectTrusted = true;
}
/** It has to ask again for all that the user has allowed. */
export function distrustProject(vm: VM): void {
  vm.runtime._vnProjectTrusted = false;
  forgetTrust();
}
const isProjectTrusted = (vm: VM): boolean => vm.runtime._vnProjectTrusted === true;

async function isTrustedByPlatform(url: string): Promise<boolean> {
  const digests = (await getPlatformProject())?.project.trustedExtensions;
  return Array.isArray(digests) && digests.includes(await sha256Hex(url));
}

/** The user's own project: from a file, from the user's account, or from a server on this computer. */
async function mayTrustProject(vm: VM): Promise<boolean> {
  if (vm._vnCanTrustProject) return true;
  const address = parse(new URLSearchParams(location.search).get('project_url') ?? '', ['http:', 'https:']);
  if (address && ['localhost', '127.0.0.1'].includes(address.hostname)) return true;
  return (await getPlatformProject())?.project.isOwner === true;
}
