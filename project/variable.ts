import {randomId} from '../common/random-id';
import {xmlEscape} from '../common/xml-escape';

export type VariableType = '' | 'list' | 'broadcast_msg';

/** A variable, a list or a broadcast message of one target. */
export class Variable {
  static readonly SCALAR_TYPE = '';
  static readonly LIST_TYPE = 'list';
  static readonly BROADCAST_MESSAGE_TYPE = 'broadcast_msg';

  readonly type: VariableType;
  id: string;
  value: any;
  /** Of a list: false makes its monitor show the items again. */
  _monitorUpToDate?: boolean;

  constructor(
    id: string | null | undefined,
    public name: string,
    type: string,
    public isCloud = false
  ) {
    this.id = id || randomId();
    switch (type) {
      case Variable.SCALAR_TYPE:
        this.value = 0;
        break;
      case Variable.LIST_TYPE:
        this.value = [];
        break;
      case Variable.BROADCAST_MESSAGE_TYPE:
        this.value = name;
        break;
      default:
        throw new Error(`Invalid variable type: ${type}`);
    }
    this.type = type as VariableType;
  }

  /** The block editor's element for this variable. */
  toXML(isLocal?: boolean): string {
    return `<variable type="${this.type}" id="${xmlEscape(this.id)}" islocal="${isLocal === true}" iscloud="${
      this.isCloud
    }">${xmlEscape(this.name)}</variable>`;
  }
}
