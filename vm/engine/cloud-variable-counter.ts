/** How many cloud variables the project has, against a limit that may change at any time. */
export class CloudVariableCounter {
  #count = 0;

  constructor(private readonly options: {limit: number}) {}

  canAddCloudVariable(): boolean {
    return this.#count < this.options.limit;
  }

  addCloudVariable(): void {
    this.#count++;
  }

  removeCloudVariable(): void {
    this.#count--;
  }

  hasCloudVariables(): boolean {
    return this.#count > 0;
  }

  getNumberOfCloudVariables(): number {
    return this.#count;
  }
}
