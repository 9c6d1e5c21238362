import {Variable} from '../../project/variable';
import type {Runtime} from '../engine/runtime';
import type {CloudProvider} from '../virtual-machine';

/** Carries the values of cloud variables between the project and whoever shares them. */
export class Cloud {
  provider: CloudProvider | null = null;

  constructor(private readonly runtime: Runtime) {}

  setProvider(provider: CloudProvider | null): void {
    this.provider = provider;
  }

  postData(data: {varUpdate?: {name: string; value: unknown}}): void {
    if (!data.varUpdate) return;
    const {name, value} = data.varUpdate;
    const variable = this.runtime.getTargetForStage()?.lookupVariableByNameAndType(name, Variable.SCALAR_TYPE);
    if (variable?.isCloud) variable.value = value;
  }

  requestCreateVariable({name, value}: Variable): void {
    this.provider?.createVariable(name, value);
  }

  requestUpdateVariable(name: string, value: unknown): void {
    this.provider?.updateVariable(name, value);
  }

  requestRenameVariable(oldName: string, newName: string): void {
    this.provider?.renameVariable(oldName, newName);
  }

  requestDeleteVariable(name: string): void {
    this.provider?.deleteVariable(name);
  }

  /** Values live in the project's variables and go with them. The provider stays until its owner takes it away. */
  clear(): void {}
}
