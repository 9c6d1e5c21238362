import {isGalleryURL} from './trusted-sources';

export type Capability = 'RecordAudio' | 'RecordVideo' | 'ReadClipboard' | 'Notify' | 'Geolocate';
type SandboxMode = 'unsandboxed' | 'iframe';
export type SecurityBadge = 'trusted' | 'unsandboxed' | 'sandboxed';

/** Addresses that run without the sandbox because the user chose so. */
const manuallyTrustedURLs = new Set<string>();
/** Addresses that the user gave, of whatever site: the user decides about their sandbox. */
const customExtensionURLs = new Set<string>();
/** Addresses that the policy was asked about: a project or another person names them, not the user. */
const namedExtensionURLs = new Set<string>();
const securityRecords = new Map<string, {mode: SandboxMode; isCustom: boolean}>();

/** What the user has allowed the present project. */
export const allowed = {
  fetchHosts: new Set<string>(),
  embedHosts: new Set<string>(),
  capabilities: new Set<Capability>()
};

export function markExtensionTrusted(url: string): void {
  manuallyTrustedURLs.add(url);
}

/** The user gave the address, and gets the sandbox unless `markExtensionTrusted` follows. */
export function markExtensionCustom(url: string): void {
  customExtensionURLs.add(url);
  manuallyTrustedURLs.delete(url);
}

export function markExtensionNamed(url: string): void {
  namedExtensionURLs.add(url);
}

export const isExtensionNamed = (url: string): boolean => namedExtensionURLs.has(url);
export const isCustomExtension = (url: string): boolean => customExtensionURLs.has(url);
export const isTrustedSource = (url: string): boolean => manuallyTrustedURLs.has(url) || isGalleryURL(url);

/** For an extension that the user gave; null for any other. */
export function chosenSandboxMode(url: string): SandboxMode | null {
  if (!customExtensionURLs.has(url)) return null;
  return manuallyTrustedURLs.has(url) ? 'unsandboxed' : 'iframe';
}

export function recordSandboxMode(url: string, mode: SandboxMode): void {
  securityRecords.set(url, {mode, isCustom: customExtensionURLs.has(url)});
}

/** How the extension at the address was loaded; null when nothing is known of it. */
export function getExtensionSecurityInfo(url: string): SecurityBadge | null {
  const record = securityRecords.get(url);
  if (!record) return null;
  if (record.mode === 'iframe') return 'sandboxed';
  return record.isCustom ? 'unsandboxed' : 'trusted';
}

/** Another project has to ask again. */
export function forgetTrust(): void {
  const all = [
    manuallyTrustedURLs,
    customExtensionURLs,
    namedExtensionURLs,
    securityRecords,
    ...Object.values(allowed)
  ];
  for (const known of all) known.clear();
}
