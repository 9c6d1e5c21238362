/** Lets the user choose files; none when the choice was cancelled. `accept` is as in a file field. */
export function chooseFiles(accept = '', multiple = true): Promise<File[]> {
  return new Promise(resolve => {
    const input = Object.assign(document.createElement('input'), {type: 'file', hidden: true, accept, multiple});
    const end = (): void => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener('change', end);
    input.addEventListener('cancel', end);
    document.body.append(input);
    input.click();
  });
}

/** As `chooseFiles`, for one file; undefined when none was chosen. */
export const chooseFile = async (accept?: string): Promise<File | undefined> => (await chooseFiles(accept, false))[0];
