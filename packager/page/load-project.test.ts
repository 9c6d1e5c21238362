/*
 * Checks that a 404 for a project given by its address rejects with an HTTPError that names status
 * and address, not with the error that the dialog explains as an unshared project.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {HTTPError} from '../errors';
import {loadProject} from './load-project';
import {Task} from './task';

afterEach(() => vi.unstubAllGlobals());

test('an address without a project is no unshared project', async () => {
  vi.stubGlobal('fetch', async () => new Response('', {status: 404}));
  const url = 'https://example.com/project.sb3';
  const loading = loadProject(new Task(), {type: 'url', id: '', url, file: null, refused: null});
  await expect(loading).rejects.toThrow(new HTTPError(`Unexpected status 404 while fetching ${url}`, 404));
});
