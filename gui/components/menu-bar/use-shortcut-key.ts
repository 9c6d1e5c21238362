import {defaultShortcuts} from '../../lib/shortcuts/catalogue';
import {useAppSelector} from '../../reducers/app-state';

const defaultKeys = new Map(defaultShortcuts().map(({id, key}) => [id, key]));

/** The key that runs a shortcut: the user's own, else the default. */
export function useShortcutKey(): (id: string) => string | undefined {
  const custom = useAppSelector(state => state.scratchGui.shortcuts.customShortcuts);
  return id => custom[id] || defaultKeys.get(id);
}
