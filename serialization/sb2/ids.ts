import {randomId} from '../../common/random-id';
import type {BlockField} from '../../project/records';
import {Variable} from '../../project/variable';
import {replaceUnsafeChars} from '../unsafe-ids';

/** Answers the id of a variable or list that a target's blocks call by its name. */
export type VariableIdGetter = (name: unknown, type: string) => string;

/** Scratch 2 knows variables by name. One import gives every name its id, the stage's first. */
export class VariableIds {
  private readonly ofStage = new Map<string, string>();

  getterFor(targetId: string, isStage: boolean): VariableIdGetter {
    return (name, type) => {
      const key = `${type}\0${String(name)}`;
      const known = this.ofStage.get(key);
      if (known) return known;
      const id = `${targetId}-${replaceUnsafeChars(name)}-${type}`;
      if (isStage) this.ofStage.set(key, id);
      return id;
    };
  }
}

/** The broadcast messages of one import. Names count without regard to case. */
export class BroadcastMessages {
  private readonly ids = new Map<string, string>();
  private readonly fields: BlockField[] = [];
  /** Keeps the place of the empty name until a free one can be chosen. */
  private readonly emptyName = randomId();

  idFor(field: BlockField): string {
    const key = String(field.value).toLowerCase() || this.emptyName;
    let id = this.ids.get(key);
    if (!id) {
      id = `broadcastMsgId-${replaceUnsafeChars(key)}`;
      this.ids.set(key, id);
    }
    this.fields.push(field);
    return id;
  }

  /** All messages as variables of the stage; the one without a name gets one. */
  toVariables(): Variable[] {
    const emptyId = this.ids.get(this.emptyName);
    if (emptyId) {
      this.ids.delete(this.emptyName);
      let n = 1;
      while (this.ids.has(`message${n}`)) n++;
      this.ids.set(`message${n}`, emptyId);
      for (const field of this.fields) if (field.value === '') field.value = `message${n}`;
    }
    return [...this.ids].map(([name, id]) => new Variable(id, name, Variable.BROADCAST_MESSAGE_TYPE));
  }
}
