/** Lets the user choose a file; undefined when none was chosen. `accept` is as in a file field. */
export function chooseFile(accept = ''): Promise<File | undefined> {
  return new Promise(resolve => {
    const input = Object.assign(document.createElement('input'), {type: 'file', hidden: true, accept});
    const end = (): void => {
      input.remove();
      resolve(input.files?.[0]);
    };
    input.addEventListener('change', end);
    input.addEventListener('cancel', end);
    document.body.append(input);
    input.click();
  });
}
