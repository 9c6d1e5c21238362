/*
 * Gives tests a `FileSystem` on a database they name, and a page state that names the project's
 * file.
 */
import {setPageStore} from '../../../base/page-store';
import {DatabaseFileStore} from '../files/file-store';
import {FileSystem} from '../files/file-system';

export * from '../files/claim-database';
export {noteHistory} from '../files/whose-history';

export const filesIn = (database: string): FileSystem => new FileSystem(new DatabaseFileStore(async () => database));

/** The page shows the project of this file. */
export function show(name: string): void {
  // The one name serves as file name and as project title.
  const scratchGui = {vm: {lastLoad: {project: 1, cause: 'file'}}, zp: {fileHandle: {name}}, projectTitle: name};
  setPageStore({getState: () => ({scratchGui})} as any);
}
