/** Of the files that hold a project: those of all Scratch versions, and pages and zipped sites that it was packaged into. */
export const projectEndings = ['sb3', 'sb2', 'sb', 'html', 'zip'];

export const isProjectFileName = (name: string): boolean =>
  projectEndings.some(ending => name.toLowerCase().endsWith(`.${ending}`));
