/*
 * Posts a project, its custom extension sources and an optional thumbnail as one multipart form
 * and resolves to the parsed answer. The tokens are connected first, since account and session are
 * read from them. An expired session leads to one renewal and one more post of the same form. Both
 * caches are emptied once posting has ended, whatever its outcome.
 */
import {ApiError, apiUrl, OtherUserError, readAnswer, renewSession} from '../../../ui/accounts/accounts-client';
import {clearApiCache} from '../../../ui/accounts/api-cache';
import {path} from '../../../ui/accounts/service';
import {connectTokens, getTokens} from '../../../ui/accounts/tokens';
import {collectCustomExtensionSources, type RunningExtensions} from './extension-sources';
import {clearProjectContentCache} from './project-bytes-cache';

export type OnUploadProgress = (loaded: number, total: number) => void;

export async function uploadProject(
  id: string,
  sb3: Blob,
  thumbnail: Blob | null = null,
  onProgress?: OnUploadProgress,
  account?: string,
  extensions?: RunningExtensions
): Promise<any> {
  await connectTokens();
  const tokens = getTokens();
  // Work meant for one account must not be posted under another. Without an `account` the check is
  // skipped.
  if (account !== undefined && account !== tokens.account) throw new OtherUserError();
  const form = new FormData();
  form.append('project', sb3, 'project.sb3');
  const sources = extensions ? await collectCustomExtensionSources(sb3, extensions) : {};
  form.append('extensions', JSON.stringify(sources));
  if (thumbnail) form.append('thumbnail', thumbnail, 'thumb.png');
  const url = apiUrl(path`/projects/${id}/upload`);
  try {
    return await postForm(url, form, tokens.session, onProgress);
  } catch (error) {
    const isOver = error instanceof ApiError && error.status === 401;
    // Without a renewal the 401 itself goes on to the caller. A second 401 does too, as the
    // repeated post is not caught here.
    if (!isOver || !(await renewSession(tokens.account, tokens.session))) throw error;
    return await postForm(url, form, getTokens().session, onProgress);
  } finally {
    // Also after a failure: a post whose answer got lost may still have changed the project.
    clearApiCache();
    clearProjectContentCache();
  }
}

/** In milliseconds: so long an upload may stand still, and the service work on what it has got. */
const LONGEST_STANDSTILL = 60_000;
const LONGEST_WORK = 600_000;

/** `fetch` does not tell how far it is. */
function postForm(url: string, form: FormData, session: string, onProgress?: OnUploadProgress): Promise<any> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', url);
    if (session) request.setRequestHeader('Authorization', `Bearer ${session}`);
    let limit: ReturnType<typeof setTimeout> | undefined;
    // One timer serves both limits, each call replacing the last. Running out aborts the request,
    // which rejects through `onabort`.
    const wait = (time: number): void => {
      clearTimeout(limit);
      limit = setTimeout(() => request.abort(), time);
    };
    request.upload.onprogress = ({lengthComputable, loaded, total}) => {
      // Counts from the latest progress: an event at 50 seconds moves the end to 110.
      wait(LONGEST_STANDSTILL);
      if (lengthComputable) onProgress?.(loaded, total);
    };
    // A small project counts as sent at once, also on a slow line.
    request.upload.onload = () => wait(LONGEST_WORK);
    request.onloadend = () => clearTimeout(limit);
    // As `fetch` does.
    request.onerror = request.onabort = () => reject(new TypeError('Network error during upload'));
    request.onload = () => {
      // An exception leaving an event handler would not settle the promise, so it is passed to
      // `reject`.
      try {
        resolve(readAnswer(request.status, request.responseText));
      } catch (error) {
        reject(error);
      }
    };
    wait(LONGEST_STANDSTILL);
    request.send(form);
  });
}
