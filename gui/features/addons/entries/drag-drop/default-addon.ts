import {isProjectFileName} from '../../../../../common/project-endings';
import {readListItems, readText} from '../../../../../player/monitors/list-files';
import {setMonitorVariableValue} from '../../../../../player/monitors/monitor-variable';
import {addCostumeFile} from '../../../../panes/costumes/add-costumes';
import {askForColumn} from '../../../../panes/monitors/list-import';
import {addSoundFile} from '../../../../panes/sounds/add-sounds';
import {addUploadedSprite} from '../../../../panes/sprites/add-actions';
import {addChosenFiles, reportFailedFile, type ChosenFile} from '../../../../base/media/import-files';
import type {Userscript} from '../../api';
import {toDrawing} from '../../hd-picture';
import {settingsStore} from '../../../../base/addon-settings/settings-store';
import {typeInto} from '../../type-into';
import style from './style.css?inline';

const TILE = '[class*="sprite-selector_sprite-wrapper"] [data-hover-id], [class*="stage-selector_stage-selector"]';
const SPRITES = '[class*="sprite-selector_scroll-wrapper"]';
const MEDIA = '[class*="asset-panel_wrapper"]';
const MONITOR = '.monitor-overlay [data-id]';
const QUESTION = '#stage-question';
const ANY = [TILE, SPRITES, MEDIA, MONITOR, QUESTION].join();

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  const locale = (): string => addon.tab.redux.state.locales.locale;

  async function prepare(file: ChosenFile): Promise<ChosenFile> {
    const isHd = settingsStore.getAddonEnabled('better-img-uploads') && addon.settings.get('use-hd-upload');
    return isHd ? toDrawing(file, settingsStore.getAddonSetting('better-img-uploads', 'fitting'), vm) : file;
  }
  const addMedia = async (file: ChosenFile, targetId: string): Promise<void> =>
    file.mimeType.startsWith('audio/')
      ? addSoundFile(vm, file, targetId)
      : addCostumeFile(vm, await prepare(file), targetId);

  /** What happens to the files: each part of the page takes its kinds. */
  async function take(place: HTMLElement, files: File[]): Promise<void> {
    const [first] = files;
    const report = (error: unknown): void => reportFailedFile(first.name, error);
    if (place.matches(QUESTION)) return readText(first, locale()).then(text => answer(place, text), report);
    if (place.matches(MONITOR)) return fillList(place.dataset.id!, first).catch(report);
    const targetId = place.matches(TILE) ? place.dataset.hoverId! : vm.editingTarget!.id;
    const names = files.map(({name}) => name);
    await addChosenFiles(addon.tab.redux.dispatch as any, {files, value: ''}, async file => {
      const name = names.shift()!;
      const isSprite = !file.mimeType.startsWith('audio/') && place.matches(SPRITES);
      // A sprite file makes a sprite, wherever it falls.
      if (isSprite || /\.sprite[23]$/i.test(name)) await addUploadedSprite(vm, await prepare(file));
      else await addMedia(file, targetId);
    });
  }

  async function fillList(id: string, file: File): Promise<void> {
    const items = await readListItems(file, locale(), askForColumn);
    if (items) setMonitorVariableValue(vm, vm.runtime.getMonitorState().get(id)?.targetId ?? null, id, items);
  }

  addon.self.whileOn(() => {
    let shown: Element | null = null;
    const show = (place: Element | null): void => {
      if (place === shown) return;
      shown?.classList.remove('kq-drop-here');
      place?.classList.add('kq-drop-here');
      shown = place;
    };
    const placeOf = ({target, dataTransfer}: DragEvent): HTMLElement | null => {
      const place = dataTransfer?.types.includes('Files') ? (target as Element).closest<HTMLElement>(ANY) : null;
      const monitor = place?.matches(MONITOR) && vm.runtime.getMonitorState().get(place.dataset.id!);
      return monitor && monitor.mode !== 'list' ? null : place;
    };
    const over = (event: DragEvent): void => {
      const place = placeOf(event);
      show(place);
      if (place) event.preventDefault();
    };
    const drop = (event: DragEvent): void => {
      const place = placeOf(event);
      const files = [...(event.dataTransfer?.files ?? [])];
      show(null);
      // A project opens, wherever it falls.
      if (!place || !files.length || files.some(({name}) => isProjectFileName(name))) return;
      event.preventDefault();
      void take(place, files);
    };
    const leave = (event: DragEvent): void => {
      if (!event.relatedTarget) show(null);
    };
    const events = new AbortController();
    const options = {capture: true, signal: events.signal};
    document.addEventListener('dragover', over, options);
    document.addEventListener('dragleave', leave, options);
    document.addEventListener('drop', drop, options);
    return () => {
      events.abort();
      show(null);
    };
  });
};

function answer(field: HTMLElement, text: string): void {
  typeInto(field as HTMLInputElement, text.trimEnd());
  field.focus();
}

export const resources = {'userscript.js': run, 'style.css': style};
