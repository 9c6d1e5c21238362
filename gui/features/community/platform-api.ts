/*
 * Turns requests to the platform into HTTP calls with the right method, address and body.
 * `platformApiOf` closes over an account; `get`, `post`, `put`, `remove` and `text` lead to `ask`,
 * which adds that account and hands over to `request`. `loadSession`, `logout` and `request` are
 * passed on as they are, without the account. No method uses `this`, so each can be taken out of
 * the object, as platform.ts does.
 */
import {loadSession, logout, request, type RequestOptions} from '../../../ui/accounts/accounts-client';
import {path} from '../../../ui/accounts/service';
import type {RunningExtensions} from './extension-sources';
import {uploadProject, type OnUploadProgress} from './upload-project';

/**
 * Escapes the values but not the names, so these have to be plain words. `{q: 'a&b', limit: 24}`
 * becomes `q=a%26b&limit=24`. An undefined value is not left out but sent as the word "undefined":
 * defaults have to be filled in first, as `explore` does.
 */
const query = (values: Record<string, unknown>): string =>
  Object.entries(values)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join('&');

type Id = string | number;

/**
 * Everything that the platform can be asked for. Each answers what the service does, or fails with its `ApiError`. With
 * an account, it fails once another one has taken its place.
 */
export function platformApiOf(account?: string) {
  // The account stands after the options, so that no single call can replace it.
  const ask = (at: string, options: RequestOptions = {}): Promise<any> => request(at, {...options, account});
  const get = (at: string): Promise<any> => ask(at);
  const post = (at: string, body?: object): Promise<any> => ask(at, {method: 'POST', body});
  const put = (at: string, body: object): Promise<any> => ask(at, {method: 'PUT', body});
  const remove = (at: string): Promise<any> => ask(at, {method: 'DELETE'});
  // Asks for the raw response, for answers that are read as text. The status is checked here
  // before the body is read: a 404 for a diff becomes "Could not load diff (404)".
  const text = async (at: string, what: string): Promise<string> => {
    const response: Response = await ask(at, {raw: true});
    if (!response.ok) throw new Error(`Could not load ${what} (${response.status})`);
    return response.text();
  };

  return {
    loadSession,
    logout,
    request,

    me: () => get('/me'),
    quota: () => get('/me/quota'),
    stats: () => get('/me/stats'),
    settings: {get: () => get('/me/settings'), put: (settings: object) => put('/me/settings', settings)},
    updateProfile: (fields: object) => put('/me/profile', fields),
    library: () => get('/me/library'),
    purchases: () => get('/me/purchases'),
    quotaReset: () => post('/me/quota/reset'),
    quotaResetConfirm: (key: string) => post('/me/quota/reset/confirm', {key}),
    notifications: () => get('/notifications'),
    readNotifications: () => post('/notifications/read'),

    // The defaults step in for what is left out, down to the whole argument: `explore()` asks for
    // `/explore?sort=recent&q=&offset=0&limit=24`, and `{offset: 24}` for the 24 after those.
    explore: ({sort = 'recent', q = '', offset = 0, limit = 24} = {}) =>
      get(`/explore?${query({sort, q, offset, limit})}`),
    leaderboard: (by: string) => get(`/leaderboard?${query({by})}`),
    getUser: (username: string) => get(path`/users/${username}`),
    searchUsers: (q: string) => get(`/search/users?${query({q})}`),
    userLoves: (username: string) => get(path`/users/${username}/loves`),
    myProjects: (username: string) => get(`${path`/users/${username}/projects`}?all=1`),
    // One request for several users: ann and bob are sent as `users=ann%2Cbob`, the comma escaped
    // with the rest.
    activity: (usernames: readonly string[]) => get(`/activity?${query({users: usernames.join(',')})}`),

    createProject: (fields: {title: string; scratchOrigin?: string}) => post('/projects', fields),
    // The project lies in the answer's `project` field. A save that gets a 404 here takes the
    // project for deleted and makes a new one, unless it may only update.
    getProject: (id: Id) => get(path`/projects/${id}`),
    getProjectForEditor: (id: Id) => ask(path`/projects/${id}/editor`, {cache: false}),
    updateProject: (id: Id, fields: object) => put(path`/projects/${id}`, fields),
    // Does not pass through `ask`, so the account is handed over as an argument of its own, before
    // the extensions.
    uploadProject: (
      id: Id,
      sb3: Blob,
      thumbnail?: Blob | null,
      onProgress?: OnUploadProgress,
      extensions?: RunningExtensions
    ) => uploadProject(String(id), sb3, thumbnail, onProgress, account, extensions),
    // `pack` sends the names of the asset files and uploads those in the answer's `missing`: of
    // a.svg and b.wav, with b.wav missing, only b.wav goes along with project.json. If this call
    // fails, it packs them all.
    checkProjectAssets: (id: Id, assets: readonly string[]) => post(path`/projects/${id}/assets/check`, {assets}),
    // The picture travels as a form part, under a fixed file name whatever type the blob has.
    setThumbnail(id: Id, image: Blob) {
      const body = new FormData();
      body.append('thumbnail', image, 'thumb.png');
      return ask(path`/projects/${id}/thumbnail`, {method: 'POST', body});
    },
    saveProject: (id: Id) => post(path`/projects/${id}/save`),
    unsaveProject: (id: Id) => remove(path`/projects/${id}/save`),
    deleteProject: (id: Id) => remove(path`/projects/${id}`),
    // A save calls this only if sharing is wanted and the project is not shared yet.
    publish: (id: Id) => post(path`/projects/${id}/publish`),
    unpublish: (id: Id) => post(path`/projects/${id}/unpublish`),
    setVisibility: (id: Id, visibility: string) => post(path`/projects/${id}/visibility`, {visibility}),
    purchaseIntent: (id: Id) => post(path`/projects/${id}/purchase/intent`),
    purchaseConfirm: (id: Id, key: string) => post(path`/projects/${id}/purchase/confirm`, {key}),
    view: (id: Id) => post(path`/projects/${id}/view`),
    remixes: (id: Id) => get(path`/projects/${id}/remixes`),
    remixTree: (id: Id) => get(path`/projects/${id}/remixtree`),
    // The save uploads to the `id` in the answer, not to the project that was remixed.
    remix: (id: Id) => post(path`/projects/${id}/remix`),

    getComments: (id: Id) => get(path`/projects/${id}/comments`),
    addComment: (id: Id, content: string, parent?: Id) => post(path`/projects/${id}/comments`, {content, parent}),
    deleteComment: (id: Id, comment: Id) => remove(path`/projects/${id}/comments/${comment}`),
    getProfileComments: (username: string) => get(path`/users/${username}/comments`),
    addProfileComment: (username: string, content: string, parent?: Id) =>
      post(path`/users/${username}/comments`, {content, parent}),
    deleteProfileComment: (username: string, comment: Id) => remove(path`/users/${username}/comments/${comment}`),
    reactProject: (id: Id, type: string) => post(path`/projects/${id}/react`, {type}),
    reactComment: (id: Id, comment: Id, type: string) => post(path`/projects/${id}/comments/${comment}/react`, {type}),
    reactProfileComment: (username: string, comment: Id, type: string) =>
      post(path`/users/${username}/comments/${comment}/react`, {type}),
    agreement: () => get('/agreement'),
    // Names no version. The share window asks for the agreement anew afterwards, so that a newer
    // text is shown before anything is uploaded.
    acceptAgreement: () => post('/agreement/accept'),
    report: (type: string, target: Id, reason: string, context?: unknown) =>
      post('/reports', {type, target, reason, context}),

    news: () => get('/news'),
    postNews: (title: string, body: string) => post('/news', {title, body}),
    deleteNews: (id: Id) => remove(path`/news/${id}`),
    reactNews: (id: Id, type: string) => post(path`/news/${id}/react`, {type}),
    commits: (id: Id) => get(path`/projects/${id}/commits`),
    pulls: (id: Id) => get(path`/projects/${id}/pulls`),
    getPull: (id: Id, number: number) => get(path`/projects/${id}/pulls/${number}`),
    pullDiff: (id: Id, number: number) => text(path`/projects/${id}/pulls/${number}/diff`, 'diff'),
    mergePull: (id: Id, number: number) => post(path`/projects/${id}/pulls/${number}/merge`),

    admin: {
      reports: () => get('/admin/reports'),
      reportAction: (id: Id, action: string, reason: string) => post('/admin/reports/action', {id, action, reason}),
      reportEvidence: (id: Id) => get(path`/admin/reports/evidence/${id}`),
      admins: () => get('/admin/admins'),
      addAdmin: (username: string) => post('/admin/admins', {username}),
      removeAdmin: (username: string) => post('/admin/admins/remove', {username}),
      bans: () => get('/admin/bans'),
      ban: (username: string, reason: string) => post('/admin/ban', {username, reason}),
      unban: (username: string) => post('/admin/unban', {username}),
      getUser: (username: string) => get(`/admin/user?${query({username})}`),
      setStanding: (username: string, level: string, reason: string) =>
        post('/admin/standing', {username, level, reason}),
      messageUser: (username: string, message: string) => post('/admin/user/message', {username, message}),
      // The fields lie flat beside the name: `{bio: 'Hi'}` for ann is sent as `{username: 'ann',
      // bio: 'Hi'}`.
      updateUserProfile: (username: string, fields: object) => post('/admin/user/profile', {username, ...fields}),
      searchProjects: (q: string) => get(`/admin/projects?${query({q})}`),
      stats: () => get('/admin/stats'),
      users: () => get('/admin/users'),
      payouts: () => get('/admin/payouts'),
      retryPayouts: () => post('/admin/payouts/retry'),
      extensions: () => ask('/admin/extensions', {cache: false}),
      setExtensionPolicy: (hash: string, status: string) => post('/admin/extensions/policy', {hash, status}),
      setExtensionUrlPolicy: (url: string, blocked: boolean) => post('/admin/extensions/url-policy', {url, blocked}),
      extensionSource: (hash: string) => text(path`/admin/extensions/${hash}/source`, 'source'),
      indexProjectExtensions: (id: Id, sources: object) => post(path`/admin/projects/${id}/extensions/index`, {sources})
    }
  };
}

/**
 * Tied to no account, for calls that need not stay with one user. `saveToPlatform` makes an object
 * of its own with the account, so that its calls fail once another user has signed in.
 */
export const platformApi = platformApiOf();
