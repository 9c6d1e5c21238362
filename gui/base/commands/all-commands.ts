import {settingsStore} from '../addon-settings/settings-store';
import type {Command, Editor} from './command';

const commands = new Map<string, Command>();

/** By id. A feature may bring its own form of a command, which then stands in the place of the former one. */
export function addCommands(added: readonly Command[]): void {
  for (const command of added) commands.set(command.id, command);
}

/** The one table of all that the user can tell the editor to do. `features.ts` fills it. */
export const allCommands = (): Command[] => [...commands.values()];

export const findCommand = (id: string): Command | undefined => commands.get(id);

export const isOffered = (command: Command, editor: Editor): boolean =>
  (!command.addon || settingsStore.getAddonEnabled(command.addon)) && (command.isOffered?.(editor) ?? true);
export const isEnabled = (command: Command, editor: Editor): boolean => command.isEnabled?.(editor) ?? true;

/** Runs the command if it is there and can run now. */
export function runCommand(id: string, editor: Editor): unknown {
  const command = findCommand(id);
  return command && isOffered(command, editor) && isEnabled(command, editor) ? command.run(editor) : undefined;
}

export interface Entry {
  command: Command;
  values?: Record<string, string>;
}

/** What a menu of the bar offers, in its groups. */
export function menuGroups(menu: 'file' | 'edit' | 'tools', editor: Editor): Entry[][] {
  const groups: Entry[][] = [];
  for (const command of commands.values()) {
    if (command.menu?.[0] !== menu || !isOffered(command, editor)) continue;
    const entries = command.each ? command.each(editor).map(values => ({command, values})) : [{command}];
    if (entries.length) (groups[command.menu[1]] ??= []).push(...entries);
  }
  return Object.values(groups).map(group => group.sort((a, b) => a.command.menu![2] - b.command.menu![2]));
}
