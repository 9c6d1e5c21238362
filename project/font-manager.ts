import {EventEmitter} from '../common/event-emitter';
import {vmLog as log} from '../common/logger';
import {caseInsensitiveUnusedName} from '../common/names';
import type {AssetRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

/** A family that the user's system supplies, or one whose file the project carries. */
export interface ProjectFont {
  system: boolean;
  family: string;
  /** Follows the family wherever the font is used in a style. */
  fallback: string;
  asset?: AssetRecord;
  /** Of a font whose file could not be loaded: the file's name, which saving writes back. */
  md5ext?: string;
}

/** As the project file has it. */
export interface FontRecord {
  system: boolean;
  family: string;
  fallback: string;
  md5ext?: string;
}

/**
 * Families are put unescaped between double quotes in CSS, so a quote or backslash would break the
 * rule. The plus sign also refuses an empty name.
 */
const validFamily = /^[A-Za-z0-9_\- ]+$/;
const isSame = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();
const styleFamily = (font: ProjectFont): string => `"${font.family}", ${font.fallback}`;

/** The project's fonts. Emits "change" after every change of the list. */
export class FontManager extends EventEmitter {
  fonts: ProjectFont[] = [];
  /** Families, in lower case, that no font of the project may replace. */
  readonly restrictedFonts = new Set<string>();

  constructor(readonly runtime: RuntimeInterface) {
    super();
  }

  isValidSystemFont(family: string): boolean {
    return validFamily.test(family);
  }

  isValidCustomFont(family: string): boolean {
    return validFamily.test(family) && !this.restrictedFonts.has(family.toLowerCase());
  }

  isValidFamily(family: string): boolean {
    return this.isValidSystemFont(family) && this.isValidCustomFont(family);
  }

  restrictFont(family: string): void {
    if (!this.isValidSystemFont(family)) throw new Error('Invalid font');
    this.restrictedFonts.add(family.toLowerCase());
    // System fonts stay, since the restriction concerns only families that bring a file.
    const allowed = this.fonts.filter(font => font.system || this.isValidCustomFont(font.family));
    if (allowed.length === this.fonts.length) return;
    this.fonts = allowed;
    this.updateRenderer();
    this.changed();
  }

  hasFont(family: string): boolean {
    return this.fonts.some(font => isSame(font.family, family));
  }

  getUnusedSystemFont(name: string): string {
    return caseInsensitiveUnusedName(
      cleanFamily(name),
      this.fonts.map(font => font.family)
    );
  }

  getUnusedCustomFont(name: string): string {
    // Restricted families count as taken here, as addCustomFont would refuse them: with 'arial'
    // restricted, 'Ari!al' is cleaned to 'Arial' and comes back as 'Arial2'.
    return caseInsensitiveUnusedName(cleanFamily(name), [
      ...this.fonts.map(font => font.family),
      ...this.restrictedFonts
    ]);
  }

  addSystemFont(family: string, fallback: string): void {
    if (!this.isValidSystemFont(family)) throw new Error('Invalid system font family');
    const replaced = this.#put({system: true, family, fallback});
    // A system font adds no rule of its own; the renderer needs news only when a font of the
    // project gave way and its rule must go.
    if (replaced && !replaced.system) this.updateRenderer();
    this.#edited();
  }

  addCustomFont(family: string, fallback: string, asset?: AssetRecord | null): void {
    if (!this.registerCustomFont(family, fallback, asset)) return;
    this.updateRenderer();
    this.#edited();
  }

  /** Adds the font without telling anybody. */
  registerCustomFont(family: string, fallback: string, asset?: AssetRecord | null): boolean {
    if (!this.isValidCustomFont(family)) throw new Error('Invalid custom font family');
    if (!asset) return false;
    this.#put({system: false, family, fallback, asset});
    return true;
  }

  /** A font takes the place of one of the same family. Answers that one. */
  #put(font: ProjectFont): ProjectFont | undefined {
    const present = this.fonts.find(other => isSame(other.family, font.family));
    // The replacement goes to the end instead of the old position, so indexes for deleteFont
    // shift.
    this.fonts = [...this.fonts.filter(other => other !== present), font];
    return present;
  }

  getFonts(): Array<{system: boolean; name: string; family: string; data: Uint8Array | null; format: string | null}> {
    return this.fonts.map(font => ({
      system: font.system,
      name: font.family,
      family: styleFamily(font),
      data: font.asset?.data ?? null,
      format: font.asset?.dataFormat ?? null
    }));
  }

  deleteFont(index: number): void {
    const [removed] = this.fonts.splice(index, 1);
    if (removed && !removed.system) this.updateRenderer();
    this.#edited();
  }

  clear(): void {
    const hadFiles = this.fonts.some(font => !font.system);
    this.fonts = [];
    if (hadFiles) this.updateRenderer();
    this.changed();
  }

  /** The project has something to save. */
  #edited(): void {
    this.changed();
    this.runtime.emitProjectChanged();
  }

  changed(): void {
    this.emit('change');
  }

  updateRenderer(): void {
    // Fonts whose file is missing have no rule. The map holds the complete set each time, so a
    // removed font disappears by being absent from it.
    const rules = this.fonts
      .filter(font => font.asset)
      .map((font): [string, string] => [
        styleFamily(font),
        `@font-face { font-family: "${font.family}"; src: url("${font.asset!.encodeDataURI()}"); }`
      ]);
    this.runtime.renderer?.setCustomFonts(new Map(rules));
  }

  serializeJSON(): FontRecord[] | null {
    if (!this.fonts.length) return null;
    return this.fonts.map(({system, family, fallback, asset, md5ext}) => {
      const record = {system, family, fallback};
      // An asset 'one' of format 'ttf' is written as 'one.ttf'; without an asset the name kept
      // from loading is written back.
      return system ? record : {...record, md5ext: asset ? `${asset.assetId}.${asset.dataFormat}` : md5ext};
    });
  }

  serializeAssets(): AssetRecord[] {
    return this.fonts.flatMap(font => font.asset ?? []);
  }

  /** Takes over the fonts of a project file, or those of a sprite file beside the present ones. */
  async deserialize(records: unknown, archive?: unknown, keepExisting = false): Promise<void> {
    if (!keepExisting) this.clear();
    if (!Array.isArray(records)) return;
    // Fonts still loading are not in the list yet, so hasFont alone would miss a second record of
    // the same family. The first record wins.
    const taken = new Set<string>();
    const loads: Array<Promise<ProjectFont>> = [];
    for (const record of records) {
      if (!isFontRecord(record) || this.hasFont(record.family) || taken.has(record.family)) continue;
      const {system, family, fallback, md5ext} = record;
      if (system) {
        taken.add(family);
        try {
          this.addSystemFont(family, fallback);
        } catch (error) {
          log.error('could not add system font', error);
        }
      } else if (typeof md5ext === 'string') {
        taken.add(family);
        // Loads start here without waiting for one another. #loadFile turns a failed load into
        // null, so one missing file does not make the Promise.all below reject.
        loads.push(
          this.#loadFile(md5ext, archive).then(asset => ({system, family, fallback, ...(asset ? {asset} : {md5ext})}))
        );
      }
    }
    // System fonts have already announced themselves through addSystemFont.
    if (!loads.length) return;
    // Results come in the order of the records, whichever file arrives first. The family is
    // checked only now, so a restriction added during the loading counts too.
    for (const font of await Promise.all(loads)) {
      if (this.isValidCustomFont(font.family)) this.#put(font);
      else log.error('could not add font', new Error('Invalid custom font family'));
    }
    this.updateRenderer();
    this.changed();
  }

  async #loadFile(md5ext: string, archive: unknown): Promise<AssetRecord | null> {
    const {storage, assetLoaders} = this.runtime;
    try {
      // The await is needed: without it a rejected load would pass by this catch and reach the
      // caller.
      return await assetLoaders.getByMd5ext(this.runtime, archive, storage!.AssetType.Font, md5ext);
    } catch (error) {
      log.error('could not add font', error);
      return null;
    }
  }
}

function cleanFamily(name: string): string {
  return name.replace(/[^A-Za-z0-9_\- ]/g, '');
}

/**
 * The optional chaining lets null and undefined fail the first test. md5ext is not checked here,
 * so deserialize tests its type itself.
 */
function isFontRecord(record: any): record is FontRecord {
  return (
    typeof record?.system === 'boolean' && typeof record.family === 'string' && typeof record.fallback === 'string'
  );
}
