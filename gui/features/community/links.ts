import {addresses} from '../../../ui/desktop/brand';

/**
 * Address of a page of the community, given its path; "/editor…" is a window of this application. Empty when there is no
 * community.
 */
export function communityUrl(to: string): string {
  if (/^https?:/.test(to)) return to;
  if (/^\/editor\b/.test(to)) return new URL(to, location.origin).href;
  return addresses.communitySite && addresses.communitySite + to;
}

/** Never in the window that shows the link: the project in it stays. */
export function openCommunityPage(to: string): void {
  const url = communityUrl(to);
  if (url) window.open(url, '_blank', 'noopener');
}

export const communityProjectPath = (id: string): string => `/project/${encodeURIComponent(id)}`;

interface EditorAddress {
  /** A repository to begin with. */
  clone?: string;
  platformProject?: string;
  projectJson?: string;
  assets?: string;
}

/** Path of an editor that opens a project. */
export function buildEditorUrl({clone, platformProject, projectJson, assets}: EditorAddress = {}): string {
  if (platformProject) return `/editor#ov-${encodeURIComponent(platformProject)}`;
  const query = new URLSearchParams({
    ...(clone && {clone}),
    ...(projectJson && {project_url: projectJson}),
    ...(assets && {vn_assets: assets})
  });
  return query.size > 0 ? `/editor?${query}` : '/editor';
}
