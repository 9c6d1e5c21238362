/*
 * Puts an object on the VM's runtime through which extensions ask about the user's account, and
 * takes it off again when the returned function is called. Answers to the questions about scopes
 * and sharing are remembered in stored settings under a key of user and project, or in `grants`
 * while there is no such key. The object's methods share `grants` and `user` through the closure,
 * and two listeners keep these in step with project loads and changes of user.
 */
import type {Stop} from '../../../common/event-emitter';
import {getAccountState, subscribeAccountState} from '../../../ui/accounts/account-session';
import {setTalvoSettings, talvoSettings} from '../../../ui/accounts/talvo-settings';
import {addresses} from '../../../ui/desktop/brand';
import {jsonSetting, type Setting} from '../../../ui/preferences/setting';
import type {Editor} from '../../base/commands/command';
import {getCurrentProjectId} from '../../opening-and-saving/current-project';
import {ask, refuseAll} from './account-questions';

interface CallOptions {
  /** The user is asked each time. */
  sensitive?: boolean;
  label?: string;
  confirmation?: {type?: string; amount?: unknown; recipient?: unknown} | null;
}

/** What extensions find as `runtime.talvoHost`. They reach the account by no other way. */
export interface TalvoHost {
  getUser(): {loggedIn: boolean; username: string; id: string};
  ensureConsent(scopes: readonly string[], options?: {authenticatedOnly?: boolean}): Promise<boolean>;
  call(method: string, args?: readonly unknown[], options?: CallOptions): Promise<unknown>;
  projectId(): string;
  projectName(): string;
  projectImage(): string;
  grantedScopes(): string[];
}

/**
 * What projects may do with the account: all of these show what the user does, which has a question of its own. The
 * service has no place for activity yet, so that nothing follows from them.
 */
const activityMethods = ['socket.addActivity', 'socket.setStatus', 'socket.removeActivity'];

/**
 * Whatever is stored but is not an object, null included, becomes an empty record, so that looking
 * up a key cannot throw.
 */
const recordOf = <T>(key: string): Setting<Record<string, T>> =>
  jsonSetting<Record<string, T>>(key, {}, stored => (stored && typeof stored === 'object' ? stored : {}));

/** The users' answers, by user and project. */
const scopesOf = recordOf<string[]>('vn:talvo-grants');
const sharingOf = recordOf<boolean>('vn:talvo-activity-grants');

/** Until the returned function is called. */
export function offerAccount({vm, store}: Editor): Stop {
  const {runtime} = vm;
  /** Of a project that the platform does not know: any other could have its name. */
  let grants: {scopes: string[]; sharing?: boolean} = {scopes: []};
  // The id for which the answers hold. Only the account listener below changes it, after comparing
  // with it to notice another user.
  let user = getAccountState().user?.id;
  const title = (): string => store.getState().scratchGui.projectTitle;
  const isTrusted = (): boolean => runtime._vnProjectTrusted === true;

  /** Null when there is no user, or the platform does not know the project. */
  const keyOfAnswers = (): string | null => {
    // User 'u7' with project '42' gives 'u7 id:42', so neither another user nor another project
    // finds the answer.
    const id = getCurrentProjectId();
    return id && user ? `${user} id:${id}` : null;
  };

  const grantedScopes = (): string[] => {
    const key = keyOfAnswers();
    const stored = key ? scopesOf.get()[key] : grants.scopes;
    return Array.isArray(stored) ? stored : [];
  };
  // Adds to what was granted and takes nothing away: 'a' granted and 'a', 'b' wanted gives 'a',
  // 'b'. The result is true so that ensureConsent can return it as its own answer.
  const grant = (scopes: readonly string[]): true => {
    const key = keyOfAnswers();
    const all = [...new Set([...grantedScopes(), ...scopes])];
    if (key) scopesOf.set({...scopesOf.get(), [key]: all});
    else grants.scopes = all;
    return true;
  };

  async function mayShareActivity(): Promise<boolean> {
    const {activitySharing} = talvoSettings.get();
    // Only 'ask' leads on to the project's own answer; 'all' permits and any other value refuses.
    if (activitySharing !== 'ask') return activitySharing === 'all';
    const key = keyOfAnswers();
    const decided = key ? sharingOf.get()[key] : grants.sharing;
    if (typeof decided === 'boolean') return decided;
    if (isTrusted()) return true;
    const [{number}, asked] = [vm.lastLoad, user];
    const answer = await ask({kind: 'share', project: title()});
    // Nobody has answered for the project or the user that is there now.
    if (vm.lastLoad.number !== number || user !== asked) return false;
    // 'all' goes into the user's settings and so holds for other projects too. A 'no' is kept as
    // false, and the next call then refuses without asking.
    if (answer === 'all') setTalvoSettings({activitySharing: 'all'});
    else if (key) sharingOf.set({...sharingOf.get(), [key]: answer === 'yes'});
    else grants.sharing = answer === 'yes';
    return answer !== 'no';
  }

  const host: TalvoHost = {
    getUser() {
      const {user} = getAccountState();
      return {loggedIn: user !== null, username: user?.username ?? '', id: user?.id ?? ''};
    },
    async ensureConsent(scopes, {authenticatedOnly = false} = {}) {
      if (!getAccountState().user) throw new Error('Log in to Ovelt Accounts to let this project connect');
      const wanted = [...scopes].map(String);
      const granted = grantedScopes();
      // The user is asked only when at least one wanted scope is new, but the question then names
      // all the wanted ones. An authenticatedOnly request needs no more than a logged-in user.
      if (authenticatedOnly || wanted.every(scope => granted.includes(scope))) return true;
      if (isTrusted()) return grant(wanted);
      return (await ask({kind: 'consent', project: title(), scopes: wanted})) === 'yes' && grant(wanted);
    },
    async call(name, _args, {sensitive = false, label, confirmation} = {}) {
      const isActivity = activityMethods.includes(name);
      // A refusal gives an empty string and not an error, unlike a cancelled sensitive action,
      // which throws.
      if (isActivity && !(await mayShareActivity())) return '';
      if (sensitive) {
        const payment = confirmation?.type === 'payment' ? confirmation : null;
        const answer = await ask({
          kind: 'confirm',
          label: String(label || name),
          ...(payment && {payment: {amount: payment.amount, recipient: payment.recipient}})
        });
        if (answer !== 'yes') throw new Error('You cancelled this Ovelt Accounts action');
      }
      if (!getAccountState().user) throw new Error('Log in to Ovelt Accounts to use this block');
      if (!isActivity) {
        const kind = String(name).startsWith('socket.') ? 'socket method' : 'method';
        throw new Error(`Unknown Ovelt Accounts ${kind}: ${name}`);
      }
      return undefined;
    },
    projectId: () => getCurrentProjectId() ?? '',
    projectName: title,
    projectImage() {
      const id = getCurrentProjectId();
      return id ? `${addresses.accountsHost}/thumbnails/${encodeURIComponent(id)}.png` : '';
    },
    grantedScopes
  };

  // Frozen, so an extension cannot put its own function in place of a method. The state lies in
  // the closure and can still change.
  runtime.talvoHost = Object.freeze(host);
  const forget = (): void => {
    grants = {scopes: []};
    refuseAll();
  };
  const ends = [
    vm.listen('PROJECT_LOADED', () => {
      const {number, project} = vm.lastLoad;
      if (project === number) forget();
      else refuseAll();
    }),
    subscribeAccountState(state => {
      // Other changes of the account's state keep the same id and must not wipe the answers.
      if (state.user?.id === user) return;
      user = state.user?.id;
      forget();
    })
  ];
  return () => {
    for (const end of ends) end();
    refuseAll();
    delete runtime.talvoHost;
  };
}
