/*
 * Turns the monitor entries of a project file into records that the runtime is asked to show,
 * together with the blocks behind them. An entry is matched by sprite name to a target, given the
 * id it has in this session, and then either updates a block that exists or adds one to a shared
 * map, which goes to the runtime after the loop. The targets must be read and their variable ids
 * replaced beforehand, since owner ids and variable names are looked up in them. Extensions of
 * monitored opcodes join the caller's set on the way.
 */
import {emptyRecord} from '../../common/empty-record';
import {vmLog as log} from '../../common/logger';
import {clamp} from '../../common/numbers';
import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord, type MonitorFields} from '../../project/monitor-record';
import type {BlockField, BlockRecord} from '../../project/records';
import type {RuntimeInterface} from '../../project/runtime-interface';
import type {ProjectExtensions} from '../reader-result';
import {replaceUnsafeChars} from '../unsafe-ids';
import {getExtensionIdForOpcode} from './extension-id';
import type {MonitorEntry} from './format';
import {monitorOffset} from './monitor-records';

const VARIABLE_MONITORS: Record<string, {field: string; variableType: string}> = {
  data_variable: {field: 'VARIABLE', variableType: ''},
  data_listcontents: {field: 'LIST', variableType: 'list'}
};

/** Puts the file's monitors and the blocks that they show into the runtime. */
export function readMonitors(
  entries: readonly MonitorEntry[] | undefined,
  targets: readonly DrawableTarget[],
  runtime: RuntimeInterface,
  extensions: ProjectExtensions,
  renamedVariables: ReadonlyMap<string, string>
): void {
  const offset = monitorOffset(runtime);
  // Keyed by id, so that a second entry with the same id finds the block of the first and updates
  // it instead of adding another.
  const newBlocks = new Map<string, BlockRecord>();
  // No schema looks at monitors.
  for (const entry of Array.isArray(entries) ? entries : []) {
    if (typeof entry?.opcode !== 'string' || typeof entry.id !== 'string') continue;
    const {opcode} = entry;
    // A missing or null mark counts as visible; false and 0 hide the monitor.
    const visible = Boolean(entry.visible ?? true);
    const owner = entry.spriteName ? targets.find(target => target.sprite.name === entry.spriteName) : undefined;
    if (entry.spriteName && !owner) {
      log.warn(`Tried to deserialize sprite specific monitor ${opcode} but could not find sprite ${entry.spriteName}.`);
    }
    const targetId = owner?.id ?? null;
    const params = textsOf(entry.params);
    const ofVariable = Object.hasOwn(VARIABLE_MONITORS, opcode) ? VARIABLE_MONITORS[opcode] : null;
    // The id of a variable's monitor is the variable's id, so it must follow any renaming. Ids
    // that were not renamed get the same replacement of characters.
    const variableId = renamedVariables.get(entry.id) ?? replaceUnsafeChars(entry.id);
    if (ofVariable) {
      // Without an owner the stage is searched, which also happens when the named sprite was not
      // found. The variable's present name then replaces the one in the file.
      const variable = (owner ?? targets.find(target => target.isStage))?.variables[variableId];
      if (variable) params[ofVariable.field] = variable.name;
    }
    const fields: Record<string, BlockField> = emptyRecord();
    for (const name of Object.keys(params)) fields[name] = {name, value: params[name]};
    const info = ofVariable ? undefined : runtime.monitorBlockInfo[opcode];
    // The file's id of a sprite-specific monitor is built from the sprite's name (see storedId),
    // but here it has to be built from the target's id, which may be new. The fields go in because
    // the id can depend on them.
    const id = info?.isSpriteSpecific ? info.getId(targetId, fields) : variableId;
    const present = runtime.monitorBlocks._blocks[id] ?? newBlocks.get(id);
    if (present) {
      // The block keeps its own fields; just its mark and its target follow the entry.
      Object.assign(present, {isMonitored: visible, targetId});
    } else {
      if (ofVariable) {
        const {field, variableType} = ofVariable;
        // A variable's block points to its variable by id, so the field gets one even if no name
        // was found for it.
        fields[field] = {...(fields[field] ?? {name: field, value: ''}), id, variableType};
      }
      newBlocks.set(id, {
        id,
        opcode,
        inputs: {},
        fields,
        next: null,
        parent: null,
        shadow: false,
        topLevel: true,
        x: 0,
        y: 0,
        isMonitored: visible,
        targetId
      });
    }
    const extensionId = getExtensionIdForOpcode(opcode);
    if (extensionId) extensions.extensionIDs.add(extensionId);
    // A monitor without a place gets one from the stage.
    const place = (value: number | null | undefined, shift: number, limit: number): number | null =>
      typeof value === 'number' ? clamp(value + shift, 0, limit) : null;
    // The mended fields come first so that the values worked out above win over them. On a stage
    // 640 wide and 360 high the offset is 80 and 0: a stored place of 5, 10 becomes 85, 10, and a
    // stored x of 600 becomes 680 and is held at 640.
    runtime.requestAddMonitor(
      new MonitorRecord({
        ...mendFields(entry as unknown as Record<keyof MonitorFields, unknown>),
        id,
        opcode,
        params,
        targetId,
        visible,
        x: place(entry.x, offset.x, runtime.stageWidth),
        y: place(entry.y, offset.y, runtime.stageHeight)
      })
    );
  }
  runtime.monitorBlocks.createBlocks([...newBlocks.values()]);
}

/** They stand in the monitor's label. */
function textsOf(params: unknown): Record<string, any> {
  // Null is an object to typeof and is dropped here too, as are lists and nested objects.
  const isText = (value: unknown): boolean => typeof value !== 'object' && typeof value !== 'undefined';
  return Object.fromEntries(Object.entries(Object(params)).filter(([, value]) => isText(value)));
}

/** Of the types that the stage can show, whatever the file has. */
function mendFields(entry: Record<keyof MonitorFields, unknown>): Partial<MonitorFields> {
  // Numbers written as text do not count: Number.isFinite converts nothing, so '5' becomes
  // undefined.
  const number = (value: unknown): number | undefined => (Number.isFinite(value) ? (value as number) : undefined);
  const isList = entry.opcode === 'data_listcontents';
  // An unknown mode becomes undefined. 'list' is left out because the opcode alone decides on it
  // below.
  const mode = ['default', 'large', 'slider'].find(known => known === entry.mode) as MonitorFields['mode'] | undefined;
  return {
    spriteName: typeof entry.spriteName === 'string' ? entry.spriteName : null,
    value: entry.value,
    mode: isList ? 'list' : mode,
    sliderMin: number(entry.sliderMin),
    sliderMax: number(entry.sliderMax),
    isDiscrete: typeof entry.isDiscrete === 'boolean' ? entry.isDiscrete : undefined,
    width: number(entry.width),
    height: number(entry.height)
  };
}
