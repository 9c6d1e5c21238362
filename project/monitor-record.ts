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

/** One value, list or reporter shown on the stage. */
export declare class MonitorRecord implements MonitorFields {
  constructor(fields: Partial<MonitorFields>);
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
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  visible: boolean;
  static externalDeltaToJS(delta: any): Partial<MonitorFields>;
  get<K extends keyof MonitorFields>(field: K): MonitorFields[K];
  set<K extends keyof MonitorFields>(field: K, value: MonitorFields[K]): MonitorRecord;
  merge(delta: Partial<MonitorFields>): boolean;
}
