export interface MonitorFields {
  id: string | null;
  spriteName: string | null;
  targetId: string | null;
  opcode: string | null;
  value: any;
  params: Record<string, any> | null;
  mode: 'default' | 'large' | 'slider' | 'list';
  sliderMin: number;
  sliderMax: number;
  isDiscrete: boolean;
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  visible: boolean;
}

const fields = [
  'id',
  'spriteName',
  'targetId',
  'opcode',
  'value',
  'params',
  'mode',
  'sliderMin',
  'sliderMax',
  'isDiscrete',
  'x',
  'y',
  'width',
  'height',
  'visible'
] as const satisfies ReadonlyArray<keyof MonitorFields>;
const known: ReadonlySet<string> = new Set(fields);

/** One value, list or reporter shown on the stage. */
export class MonitorRecord implements MonitorFields {
  id: string | null;
  spriteName: string | null;
  targetId: string | null;
  opcode: string | null;
  value: any;
  params: Record<string, any> | null;
  mode: MonitorFields['mode'];
  sliderMin: number;
  sliderMax: number;
  isDiscrete: boolean;
  /** Null until the stage has found a place. */
  x: number | null;
  y: number | null;
  /** 0 fits the content. */
  width: number;
  height: number;
  visible: boolean;
  /** How often the value was replaced: a list may come back as the same sequence with other items. */
  valueChanges = 0;

  constructor(given: Partial<MonitorFields> = {}) {
    this.id = given.id ?? null;
    this.spriteName = given.spriteName ?? null;
    this.targetId = given.targetId ?? null;
    this.opcode = given.opcode ?? null;
    this.value = given.value ?? null;
    this.params = given.params ?? null;
    this.mode = given.mode ?? 'default';
    this.sliderMin = given.sliderMin ?? 0;
    this.sliderMax = given.sliderMax ?? 100;
    this.isDiscrete = given.isDiscrete ?? true;
    this.x = given.x ?? null;
    this.y = given.y ?? null;
    this.width = given.width ?? 0;
    this.height = given.height ?? 0;
    this.visible = given.visible ?? true;
  }

  /** A plain record of what callers send: a map, something with a `toJS` operation, or a record already. */
  static externalDeltaToJS(delta: any): Partial<MonitorFields> {
    if (typeof delta?.toJS === 'function') return delta.toJS();
    return delta instanceof Map ? Object.fromEntries(delta) : delta;
  }

  get<K extends keyof MonitorFields>(field: K): MonitorFields[K] {
    return known.has(field) ? (this as MonitorFields)[field] : (null as MonitorFields[K]);
  }

  /** A copy with one field changed. */
  set<K extends keyof MonitorFields>(field: K, value: MonitorFields[K]): MonitorRecord {
    const copy = new MonitorRecord(this);
    (copy as MonitorFields)[field] = value;
    return copy;
  }

  /** Takes over what the delta names; empty members clear nothing. Answers whether anything changed. */
  merge(delta: Partial<MonitorFields>): boolean {
    let changed = false;
    for (const field of fields) {
      const value = delta[field];
      if (value === undefined || value === null || Object.is(value, this[field])) continue;
      (this as Record<string, unknown>)[field] = value;
      if (field === 'value') this.valueChanges++;
      changed = true;
    }
    return changed;
  }
}
