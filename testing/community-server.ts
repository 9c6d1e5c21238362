/*
 * Runs an HTTP server on the loopback address that plays every service the application calls, with
 * all state in memory. serve() takes each request, sets the CORS headers, logs the call and
 * applies the failures that are switched on; answer() finds the route, and what the route returns
 * or throws becomes the reply. A login takes three exchanges: /login gives an account token,
 * /generate_validator turns that into a validator, and /api/auth turns the validator into the
 * session token that the second table of routes demands. Tests hold the same users, projects and
 * switches that the routes read, so a change counts from the next request.
 */
import {randomUUID} from 'node:crypto';
import {createServer, type IncomingMessage, type ServerResponse} from 'node:http';
import type {AddressInfo} from 'node:net';
import {ZipArchive} from '../storage/zip-archive';

/** A stand-in for the accounts service and the platform: everything that the application calls, in memory. */
export interface CommunityServer {
  readonly url: string;
  /** For `OVELT_ADDRESSES`: all of the services are this one. */
  readonly addresses: Record<string, string>;
  /**
   * By username. These are the live objects, so a test can prepare a case by setting a field such
   * as `quota.used`.
   */
  readonly users: Record<string, User>;
  readonly projects: Map<string, Project>;
  readonly switches: Switches;
  /** What has been asked for, "PUT /me/settings", in its order. */
  readonly calls: string[];
  /**
   * Forgets the session tokens but keeps the account tokens, so a client can get a new session
   * without showing the login page.
   */
  endSessions(): void;
  /** Everybody has to sign in again. */
  endLogins(): void;
  /**
   * The owner must be a key of `users`. The project starts unshared and with an empty
   * project.json.
   */
  addProject(owner: string, title: string): void;
  notify(username: string, notification: object): void;
  close(): void;
}

interface Switches {
  /** Each answer takes so many milliseconds longer. */
  delay: number;
  /** "cut": the line is lost within the answer. "down": the service is being mended. */
  line: 'good' | 'cut' | 'down';
  /**
   * While this is on, PUT /me/settings answers 500 and the stored settings stay as they were.
   */
  refuseSettings: boolean;
  /** The code of the error that every upload is answered with. */
  refuseUploads: string;
  /**
   * A user has accepted when their `agreed` equals this version. Both start at 0, so nobody is
   * asked before the version goes up.
   */
  agreement: {version: number; text: string};
}

interface User {
  id: string;
  username: string;
  isBanned: boolean;
  settings: object;
  featuredProject: string;
  agreed: number;
  /**
   * In bytes. An upload adds the size of its project archive; the thumbnail and other fields of
   * the form are not counted.
   */
  quota: {used: number; limit: number};
  /**
   * Ids of projects. Those of deleted projects may stay here, since listOf() passes over them.
   */
  loves: string[];
  library: string[];
  notifications: Array<Record<string, any>>;
}

interface Project {
  id: string;
  owner: string;
  title: string;
  shared: boolean;
  /**
   * Empty until the first upload, except in a remix, which starts with the very Buffer of its
   * source. An upload puts a new Buffer in place and does not write into the old one, so the two
   * projects stay apart.
   */
  json: Buffer<ArrayBuffer>;
  /** Names of the files that came with the last upload. */
  uploaded: string[];
  extensions: Record<string, string>;
  thumbnail: Buffer<ArrayBuffer> | null;
  views: number;
}

/** An answer that is none of JSON. */
class Content {
  constructor(
    readonly type: string,
    readonly body: Buffer | string
  ) {}
}

/**
 * Thrown anywhere below a route to end the request with this status. serve() turns it into
 * `{error, code}`; an error without a status becomes a 500.
 */
class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string
  ) {
    super(message);
  }
}

/**
 * What a route is given. `params` holds the parts of the path that stood for "*", in their order.
 * In the table of open routes `user` is undefined when the request has no valid session, whatever
 * the type says, so a route there must allow for it.
 */
interface Call {
  user: User;
  params: string[];
  query: URLSearchParams;
  body: any;
  bytes: Buffer<ArrayBuffer>;
  type: string;
}

/** Pages of the application, and those of its tests. */
const OUR_PAGES = /^(https:\/\/[\w-]+\.ovelt\.invalid|http:\/\/localhost:\d+)$/;
const DAY = 86_400_000;

/**
 * Builds new lists and objects at each call, so that no two users share any. The limit is 500 MiB,
 * 524,288,000 bytes.
 */
const newUser = (id: string, username: string): User => ({
  id,
  username,
  isBanned: false,
  settings: {},
  featuredProject: '',
  agreed: 0,
  quota: {used: 0, limit: 500 * 2 ** 20},
  loves: [],
  library: [],
  notifications: []
});

/**
 * Resolves once the server listens. Port 0 lets the system pick a free port, and all state belongs
 * to this one call, so several servers can run side by side.
 */
export async function startCommunityServer(port = 0): Promise<CommunityServer> {
  const users: Record<string, User> = {reefmaker: newUser('u1', 'reefmaker'), pixelcat: newUser('u2', 'pixelcat')};
  const projects = new Map<string, Project>();
  // By file name and common to all projects: a file that came with one upload is not missing for
  // another, and it outlives the project.
  const assets = new Map<string, Buffer>();
  const accounts = new Map<string, string>();
  const validators = new Map<string, string>();
  const sessions = new Map<string, string>();
  // Keys handed out for a quota reset and not yet confirmed.
  const resets = new Set<string>();
  const calls: string[] = [];
  const switches: Switches = {
    delay: 0,
    line: 'good',
    refuseSettings: false,
    refuseUploads: '',
    agreement: {version: 0, text: 'Upload only what you have made yourself, or may share.'}
  };
  // Filled in after listening, when the port is known. record() reads it at each request, so it
  // must not copy it earlier.
  let url = '';
  // Never goes down, so the id of a deleted project is not given out again.
  let count = 0;

  // Finds a project or refuses the request: 404 if there is none and, when `owner` is passed, 403
  // if it belongs to another user. Routes that change a project pass the user; those that read or
  // remix one leave it out.
  const projectOf = (id: string, owner?: User): Project => {
    const project = projects.get(id);
    if (!project) throw new Refusal(404, 'This project does not exist');
    if (owner && project.owner !== owner.username) throw new Refusal(403, 'This project belongs to somebody else');
    return project;
  };
  // The project as `user` sees it; without a user `isOwner` is false. The loves are counted from
  // the users' lists each time, so there is no counter to keep in step with them.
  const record = (project: Project, user?: User): object => ({
    id: project.id,
    title: project.title,
    owner: project.owner,
    isOwner: project.owner === user?.username,
    shared: project.shared,
    visibility: project.shared ? 'public' : 'private',
    canRemix: true,
    trustedExtensions: [],
    projectJsonUrl: `${url}/files/${project.id}/project.json?k=${project.id}`,
    assetsBase: `${url}/files/assets`,
    thumbUrl: project.thumbnail ? `${url}/thumbnails/${project.id}.png` : '',
    loveCount: Object.values(users).filter(({loves}) => loves.includes(project.id)).length,
    views: project.views,
    sizeBytes: project.json.length
  });
  // The first project gets the id "1001", the second "1002".
  const create = (owner: User, title: string, json = Buffer.alloc(0)): Project => {
    const id = String(1000 + ++count);
    const project = {id, owner: owner.username, title, shared: false, json, uploaded: [], extensions: {}};
    // The map gets a new object made from `project`, so the one to return is read back from the
    // map. Changes to `project` itself would never reach the routes.
    projects.set(id, {...project, thumbnail: null, views: 0});
    return projects.get(id)!;
  };
  // An id without a project yields an empty list, which flatMap drops, so deleted projects vanish
  // from the answer.
  const listOf = (ids: string[], user: User): object => ({
    projects: ids.flatMap(id => (projects.has(id) ? [record(projects.get(id)!, user)] : []))
  });

  // Both refusals come before anything is stored, so a refused upload leaves the project, the
  // files and the quota as they were.
  async function upload({user, params: [id], bytes, type}: Call): Promise<object> {
    const project = projectOf(id, user);
    if (switches.refuseUploads) throw new Refusal(400, `Refused: ${switches.refuseUploads}`, switches.refuseUploads);
    // Looks at what is used already and not at the size of this upload. With 499 of 500 MiB used,
    // an upload of 10 MiB passes and brings the sum to 509; the next one gets the 413.
    if (user.quota.used >= user.quota.limit) throw new Refusal(413, 'Your upload quota is full', 'quota_full');
    const form = readForm(bytes, type);
    const archive = await ZipArchive.open(new Uint8Array(form.project));
    // Replaces the earlier list, so a test sees what this upload brought and not what the project
    // needs in all.
    project.uploaded = archive.entries.map(({name}) => name).filter(name => name !== 'project.json');
    for (const entry of archive.entries) {
      const content = Buffer.from(await entry.read());
      // Only project.json belongs to the project. The rest goes to the common store, where a file
      // of the same name is replaced.
      if (entry.name === 'project.json') project.json = content;
      else assets.set(entry.name, content);
    }
    project.extensions = JSON.parse(String(form.extensions ?? '{}'));
    if (form.thumbnail) project.thumbnail = form.thumbnail;
    // The size of the archive as it was sent, not of what it unpacks to.
    user.quota.used += form.project.length;
    return {ok: true};
  }

  /** Each with its method and path; "*" stands for one part of it. Those of the first table need no session. */
  const open: Record<string, (call: Call) => unknown> = {
    'GET /': () => new Content('text/html; charset=utf-8', loginPage(Object.keys(users))),
    'POST /login/*'({params: [username]}) {
      const token = `talvo_${randomUUID()}`;
      accounts.set(token, username);
      return {token};
    },
    'GET /generate_validator'({query}) {
      // A missing `auth` and a token that endLogins() has forgotten end in the same 403.
      const username = accounts.get(query.get('auth') ?? '');
      if (!username || query.get('key') !== 'ovelt') throw new Refusal(403, 'This login has expired');
      const validator = randomUUID();
      validators.set(validator, username);
      return {validator};
    },
    'POST /api/auth'({query}) {
      const username = validators.get(query.get('v') ?? '');
      if (!username) throw new Refusal(401, 'Not a valid login');
      if (users[username].isBanned) throw new Refusal(403, 'You were banned for copying.', 'banned');
      const token = randomUUID();
      sessions.set(token, username);
      return {token};
    },
    'GET /files/*/project.json': ({params: [id]}) => new Content('application/json', projectOf(id).json),
    'GET /files/assets/*'({params: [name]}) {
      if (!assets.has(name)) throw new Refusal(404, 'No such file');
      return new Content(name.endsWith('.svg') ? 'image/svg+xml' : 'application/octet-stream', assets.get(name)!);
    },
    'GET /api/projects/*/editor'({user, params: [id]}) {
      // No owner is passed, because shared projects are open to others. For one that is not
      // shared, another user gets 404, the status of a project that does not exist, and a request
      // without a session gets 401.
      const project = projectOf(id);
      // Those that are not shared are their owner's alone.
      if (!project.shared && project.owner !== user?.username) throw new Refusal(user ? 404 : 401, 'Not shared');
      return {project: record(project, user)};
    },
    'GET /thumbnails/*': ({params: [name]}) =>
      new Content('image/png', projectOf(name.replace('.png', '')).thumbnail ?? ''),
    'GET /avatars/*': () =>
      new Content(
        'image/svg+xml',
        '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><path d="M0 0h1v1H0Z"/></svg>'
      ),
    'GET /project/*': ({params: [id]}) => new Content('text/html', `<title>Project ${id}</title>`),
    'GET /api/projects/*/extensions/*/source': ({params: [id]}) =>
      new Content('text/javascript', Object.values(projectOf(id).extensions)[0] ?? ''),
    'GET /switches': () => new Content('text/html; charset=utf-8', switchPage(Object.keys(users))),
    'POST /switches'({body}) {
      const user = users[body.user];
      // `server` is declared further down. That works because this runs only on a request, when
      // the server object has long been made.
      if (body.do === 'end sessions') server.endSessions();
      if (body.do === 'end logins') server.endLogins();
      if (body.do === 'ban') user.isBanned = !user.isBanned;
      // A ban is looked at only when a session is opened, so sessions have to end before it is
      // noticed. This ends everybody's, not just those of the banned user.
      if (body.do === 'ban') sessions.clear();
      if (body.do === 'fill the quota') user.quota.used = user.quota.limit;
      if (body.do === 'notify') server.notify(user.username, {type: 'follow', actor: 'newfriend'});
      // Now nobody's `agreed` equals the version, and every user has to accept again.
      if (body.do === 'new agreement') switches.agreement.version++;
      if (body.do === 'refuse uploads') switches.refuseUploads = switches.refuseUploads ? '' : 'project_too_large';
      if (body.do === 'cut the line') switches.line = switches.line === 'cut' ? 'good' : 'cut';
      if (body.do === 'take down') switches.line = switches.line === 'down' ? 'good' : 'down';
      if (body.do === 'slow down') switches.delay = switches.delay ? 0 : 2000;
      return switches;
    }
  };

  // The patterns have no "/api", since answer() strips it first: "GET /api/me" arrives here as
  // "GET /me". A route in this table can rely on `user`.
  const signedIn: Record<string, (call: Call) => unknown> = {
    'POST /logout': () => ({ok: true}),
    'GET /me': ({user: {id, username, featuredProject}}) => ({id, username, featuredProject, isAdmin: false}),
    'GET /me/settings': ({user}) => ({settings: user.settings}),
    'PUT /me/settings'({user, body}) {
      if (switches.refuseSettings) throw new Refusal(500, 'Not now');
      user.settings = body;
      return {ok: true};
    },
    'PUT /me/profile'({user, body}) {
      // Only a missing or null field keeps the old choice; an empty string passes `??` and so
      // clears it.
      user.featuredProject = body.featuredProject ?? user.featuredProject;
      return {ok: true};
    },
    'GET /me/quota': ({user: {quota}}) => ({
      ...quota,
      daily: [{day: Math.floor(Date.now() / DAY), bytes: quota.used}],
      oldestEventMs: quota.used ? Date.now() - DAY : 0,
      eventCount: quota.used ? 1 : 0
    }),
    'POST /me/quota/reset'() {
      // The first of two steps. The quota stays as it is until the key comes back to the confirm
      // route.
      const key = randomUUID();
      resets.add(key);
      return {key, payTo: 'ovelt', amount: 20};
    },
    'POST /me/quota/reset/confirm'({user, body}) {
      // delete() tells whether the key was there, so it checks and uses it up at once: a second
      // confirmation with the same key gets the 402.
      if (!resets.delete(body.key)) throw new Refusal(402, 'The credits have not arrived');
      user.quota.used = 0;
      return {ok: true};
    },
    'GET /me/stats'({user}) {
      const own = [...projects.values()].filter(({owner}) => owner === user.username);
      const views = own.reduce((sum, project) => sum + project.views, 0);
      // The key counts whole days since the start of 1970 in UTC. All views so far are put down to
      // today.
      const viewHistory = {[Math.floor(Date.now() / DAY)]: views};
      return {stats: {viewHistory, totalViews: views, totalHearts: 0, totalRevenue: 0}};
    },
    'GET /me/library': ({user}) => listOf(user.library, user),
    'GET /users/*/loves': ({user, params: [name]}) => listOf(users[name]?.loves ?? [], user),
    'GET /users/*/projects': ({user, params: [name]}) =>
      listOf(
        [...projects.values()].filter(({owner}) => owner === name).map(({id}) => id),
        user
      ),
    'GET /notifications': ({user}) => ({notifications: user.notifications}),
    'POST /notifications/read'({user}) {
      // Makes new objects, so a list that a test took earlier keeps its unread marks.
      user.notifications = user.notifications.map(one => ({...one, read: true}));
      return {ok: true};
    },
    'GET /agreement': ({user}) => ({
      agreement: {...switches.agreement, accepted: user.agreed === switches.agreement.version, updatedAt: Date.now()}
    }),
    'POST /agreement/accept'({user}) {
      user.agreed = switches.agreement.version;
      return {ok: true};
    },
    'POST /projects': ({user, body}) => ({id: create(user, body.title).id}),
    'GET /projects/*': ({user, params: [id]}) => ({project: record(projectOf(id), user)}),
    'PUT /projects/*'({user, params: [id], body}) {
      projectOf(id, user).title = body.title;
      return {ok: true};
    },
    'DELETE /projects/*'({user, params: [id]}) {
      // Files in `assets` and ids in the users' lists stay behind.
      projects.delete(projectOf(id, user).id);
      return {ok: true};
    },
    'POST /projects/*/assets/check': ({body}) => ({missing: body.assets.filter((name: string) => !assets.has(name))}),
    'POST /projects/*/upload': upload,
    'POST /projects/*/publish'({user, params: [id]}) {
      projectOf(id, user).shared = true;
      return {ok: true};
    },
    'POST /projects/*/unpublish'({user, params: [id]}) {
      projectOf(id, user).shared = false;
      return {ok: true};
    },
    'POST /projects/*/remix'({user, params: [id]}) {
      // "Reef" becomes "Reef remix", unshared and owned by the caller. Only the title and
      // project.json are taken over; thumbnail, extensions and views start afresh.
      const {title, json} = projectOf(id);
      return {id: create(user, `${title} remix`, json).id};
    }
  };

  async function answer(request: IncomingMessage, path: string, query: URLSearchParams): Promise<unknown> {
    const bytes = await readAll(request);
    const type = request.headers['content-type'] ?? '';
    // Other types leave `body` as an empty object and are read from `bytes`, as the upload form
    // is. Malformed JSON throws here and ends as a 500.
    const body = type.startsWith('application/json') && bytes.length > 0 ? JSON.parse(String(bytes)) : {};
    const call = {query, body, bytes, type};
    // The open table is tried first and with the full path, so its patterns must spell out "/api"
    // where the client sends it.
    const free = find(open, `${request.method} ${path}`);
    const [, token = ''] = /^Bearer (.+)$/.exec(request.headers.authorization ?? '') ?? [];
    // An unknown or ended token gives undefined and no error, because the open routes can do
    // without a user.
    const user = users[sessions.get(token) ?? ''];
    if (free) return free.run({...call, params: free.params, user});
    // Stands before the search in the second table, so an unknown path gets 401 without a session
    // and 404 only with one.
    if (!user) throw new Refusal(401, 'Sign in first');
    const route = find(signedIn, `${request.method} ${path.replace(/^\/api/, '')}`);
    if (!route) throw new Refusal(404, `There is no ${path}`);
    // A route is not given the token, so the session is ended here and not in the table.
    if (path === '/api/logout') sessions.delete(token);
    return route.run({...call, params: route.params, user});
  }

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // `request.url` holds only path and query. URL needs some base to parse it, and the host is
    // not used.
    const {pathname, searchParams} = new URL(request.url!, 'http://x');
    const {origin = ''} = request.headers;
    // The origin is sent back as it came, because the header takes one origin and not a list.
    // Other origins get no such headers, and a browser then withholds the answer from their
    // scripts.
    if (OUR_PAGES.test(origin)) {
      response.setHeader('access-control-allow-origin', origin);
      response.setHeader('access-control-allow-headers', 'authorization, content-type');
      response.setHeader('access-control-allow-methods', 'GET, POST, PUT, DELETE');
    }
    // Browsers ask this before a cross-origin request that carries an authorization header. It is
    // answered ahead of the log, so `calls` holds only the real requests.
    if (request.method === 'OPTIONS') return void response.writeHead(204).end();
    // "/api/me/settings" is noted as "/me/settings", without the query. Calls that are then
    // refused or fail are noted too.
    calls.push(`${request.method} ${pathname.replace(/^\/api/, '')}`);
    const send = (status: number, type: string, body: Buffer | string): unknown => {
      response.writeHead(status, {
        'content-type': type,
        'cache-control': 'no-store',
        'content-length': Buffer.byteLength(body)
      });
      if (switches.line !== 'cut') return response.end(body);
      // The head has promised the full length, so after one byte and a closed connection the
      // client sees a broken answer. The route has already run: what it changed stays changed.
      response.write(body.slice(0, 1));
      // The pause gives the head and the first byte time to leave before the connection is
      // destroyed.
      return setTimeout(() => response.destroy(), 50);
    };
    // Answers before any route runs, so nothing changes while the service is down.
    if (switches.line === 'down') return void send(503, 'text/html', '<p>Back soon');
    try {
      // finally() holds back results and errors alike and passes them on unchanged. The delay is
      // read once the route has finished, so the request that switches it on is already slow
      // itself.
      const found = await answer(request, pathname, searchParams).finally(
        () => new Promise(resolve => setTimeout(resolve, switches.delay))
      );
      if (found instanceof Content) send(200, found.type, found.body);
      else send(200, 'application/json', JSON.stringify(found));
    } catch (error) {
      const {status = 500, message, code} = error as Refusal;
      // JSON.stringify leaves out an undefined `code`, so such answers carry only `error`.
      send(status, 'application/json', JSON.stringify({error: message, code}));
    }
  }

  const http = createServer((request, response) => void serve(request, response));
  await new Promise<void>(resolve => http.listen(port, '127.0.0.1', resolve));
  url = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  const names = ['accountsLogin', 'accountService', 'accountsHost', 'communitySite', 'creditsPage'];
  const server: CommunityServer = {
    url,
    addresses: {...Object.fromEntries(names.map(name => [name, url])), accountAvatars: `${url}/avatars`},
    users,
    projects,
    switches,
    calls,
    endSessions: () => sessions.clear(),
    // A client could get new sessions with its account token, so those tokens have to go as well.
    endLogins() {
      sessions.clear();
      accounts.clear();
    },
    addProject: (owner, title) => void create(users[owner], title),
    notify(username, notification) {
      // The given fields come last and win over the defaults, so a test can set `read` or
      // `created` itself. The newest stands first.
      users[username].notifications.unshift({id: randomUUID(), read: false, created: Date.now(), ...notification});
    },
    close() {
      http.close();
      // close() alone only stops new connections; those still open would keep the server alive.
      http.closeAllConnections();
    }
  };
  return server;
}

function find<T>(routes: Record<string, T>, asked: string): {run: T; params: string[]} | null {
  const parts = asked.split('/');
  for (const [route, run] of Object.entries(routes)) {
    const wanted = route.split('/');
    if (wanted.length !== parts.length || !wanted.every((part, i) => part === '*' || part === parts[i])) continue;
    // Decoded only after the split, so an encoded slash in a name does not make another part.
    return {run, params: parts.filter((_, i) => wanted[i] === '*').map(decodeURIComponent)};
  }
  return null;
}

async function readAll(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/** The fields of a multipart form. */
function readForm(bytes: Buffer<ArrayBuffer>, type: string): Record<string, Buffer<ArrayBuffer>> {
  const border = Buffer.from(`\r\n--${/boundary=(.+)$/.exec(type)![1]}`);
  const fields: Record<string, Buffer<ArrayBuffer>> = {};
  // The first border has no line break before it, so the search starts as if one had been there.
  // With the boundary "x" the border has 5 bytes and `start` is 3, just behind the "--x" that
  // opens the form.
  for (let start = border.length - 2; ;) {
    const end = bytes.indexOf(border, start);
    if (end < 0) return fields;
    // The headers of a part end with an empty line; the 4 bytes of that are skipped.
    const content = bytes.indexOf('\r\n\r\n', start) + 4;
    const [, name] = /name="([^"]+)"/.exec(String(bytes.subarray(start, content)))!;
    // A view into the request's bytes, not a copy. If a name comes twice, the last one stays.
    fields[name] = bytes.subarray(content, end);
    start = end + border.length;
  }
}

/**
 * Must be opened by another window, since the token goes back through `opener`. The label of a
 * button is the username and becomes part of the path.
 */
const loginPage = (names: string[]): string => `<!doctype html><title>Log in</title>
<h1>Who are you?</h1>
${names.map(name => `<button>${name}</button>`).join(' ')}
<script>
  for (const button of document.querySelectorAll('button')) {
    button.onclick = async () => {
      const answer = await fetch('/login/' + button.textContent, {method: 'POST'});
      // These users have nothing to lose.
      opener.postMessage(await answer.json(), '*');
    };
  }
</script>`;

/**
 * The label of a button is sent as `do`, so each has to match a comparison in "POST /switches"
 * letter for letter.
 */
const doings = [
  'end sessions',
  'end logins',
  'ban',
  'fill the quota',
  'notify',
  'new agreement',
  'refuse uploads',
  'cut the line',
  'take down',
  'slow down'
];

/**
 * Shows the state of the switches after each press. The chosen user matters only for "ban", "fill
 * the quota" and "notify".
 */
const switchPage = (names: string[]): string => `<!doctype html><title>Switches</title>
<select>${names.map(name => `<option>${name}</option>`).join('')}</select>
${doings.map(name => `<button>${name}</button>`).join(' ')}
<pre></pre>
<script>
  for (const button of document.querySelectorAll('button')) {
    button.onclick = async () => {
      const body = JSON.stringify({do: button.textContent, user: document.querySelector('select').value});
      const answer = await fetch('/switches', {method: 'POST', headers: {'content-type': 'application/json'}, body});
      document.querySelector('pre').textContent = await answer.text();
    };
  }
</script>`;
