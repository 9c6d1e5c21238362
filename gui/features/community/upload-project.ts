import {ApiError, apiUrl, checkAnswer, OtherUserError, renewSession} from '../../../ui/accounts/accounts-client';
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
    if (!isOver || !(await renewSession(tokens.account, tokens.session))) throw error;
    return await postForm(url, form, getTokens().session, onProgress);
  } finally {
    clearApiCache();
    clearProjectContentCache();
  }
}

/** `fetch` does not tell how far it is. */
function postForm(url: string, form: FormData, session: string, onProgress?: OnUploadProgress): Promise<any> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', url);
    if (session) request.setRequestHeader('Authorization', `Bearer ${session}`);
    request.upload.onprogress = ({lengthComputable, loaded, total}) => {
      if (lengthComputable) onProgress?.(loaded, total);
    };
    // As `fetch` does.
    request.onerror = () => reject(new TypeError('Network error during upload'));
    request.onload = () => {
      try {
        resolve(checkAnswer(request.status, parse(request.responseText)));
      } catch (error) {
        reject(error);
      }
    };
    request.send(form);
  });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
