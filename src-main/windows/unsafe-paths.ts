/*
 * Finds out whether a file lies in a folder that belongs to an installed program, and names that
 * program. The list is empty on systems other than Windows, so nothing is found there.
 */
import {homedir} from 'node:os';
import {isAbsolute, join, relative} from 'node:path';
import {APP_NAME} from '../product';
import {applicationFolder} from '../schemes/scheme-table';
import {applicationDataFolder, userDataFolder} from '../user-data';

interface UnsafePath {
  path: string;
  /** Whose folder it is. */
  app: string;
}

/** Folders that updates and uninstallers empty. Only on Windows do people end up there by accident. */
export function getUnsafePaths(system: string = process.platform): UnsafePath[] {
  if (system !== 'win32') return [];
  const programs = join(homedir(), 'AppData', 'Local', 'Programs');
  return [
    {path: applicationFolder, app: APP_NAME},
    {path: userDataFolder, app: APP_NAME},
    {path: join(applicationDataFolder(), 'ovelt-desktop'), app: 'Ovelt Desktop'},
    {path: join(programs, 'Ovelt'), app: 'Ovelt Desktop'},
    {path: join(applicationDataFolder(), 'Scratch'), app: 'Scratch Desktop'},
    {path: join(programs, 'Scratch 3'), app: 'Scratch Desktop'}
  ];
}

export function findUnsafePath(file: string, unsafe = getUnsafePaths()): UnsafePath | undefined {
  return unsafe.find(({path}) => {
    // For the folder C:\App, the file C:\App\a.sb3 gives a.sb3 and counts as inside. C:\b.sb3
    // gives ..\b.sb3, and a file on drive D stays absolute; both are outside.
    const inside = relative(path, file);
    return inside !== '' && !inside.startsWith('..') && !isAbsolute(inside);
  });
}
