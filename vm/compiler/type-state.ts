import {InputType} from './input-type';
import type {VariableReference} from './intermediate';

/** What is known of the variables' types at one point of a script. */
export class TypeState {
  /**
   * `isOpen` tells that somebody may have changed the variables without an entry. Otherwise they are as they were when
   * the script began.
   */
  constructor(
    public variables = new Map<string, number>(),
    public isOpen = false
  ) {}

  /** Nothing is known any more. */
  clear(): void {
    this.variables.clear();
    this.isOpen = true;
  }

  clone(): TypeState {
    return new TypeState(new Map(this.variables), this.isOpen);
  }

  become(other: TypeState): void {
    this.variables = new Map(other.variables);
    this.isOpen = other.isOpen;
  }

  /** Either this state or the other. Answers whether something changed. */
  or(other: TypeState): boolean {
    let changed = other.isOpen && !this.isOpen;
    this.isOpen ||= other.isOpen;
    for (const id of new Set([...this.variables.keys(), ...other.variables.keys()])) {
      const before = this.variables.get(id);
      const type = (before ?? InputType.ANY) | (other.variables.get(id) ?? InputType.ANY);
      if (type === before) continue;
      this.variables.set(id, type);
      changed = true;
    }
    return changed;
  }

  /** This state, and then what somebody else did who did not let others run. */
  after(other: TypeState): void {
    if (other.isOpen) this.clear();
    for (const [id, type] of other.variables) this.variables.set(id, type);
  }

  /** The other state and nothing else. */
  overwrite(other: TypeState): void {
    this.clear();
    for (const [id, type] of other.variables) this.variables.set(id, type);
  }

  setVariableType({id}: VariableReference, type: number): void {
    this.variables.set(id, type);
  }

  getVariableType({id}: VariableReference): number {
    return this.variables.get(id) ?? InputType.ANY;
  }
}
