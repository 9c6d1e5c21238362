/** Ids that stand in countless projects; the files behind them are our own. */
export const BLANK_SVG_ID = 'cd21514d0531fdffb22204e0ec5ed84a';
export const BACKDROP_ID = 'ce8dae5f384bea489a445f4e960c02f5';

/** Of the files that keep the id of their content: computing it would take a good part of each start. */
export const defaultIds = {
  bitmap: '34a206330126e7bf57f50bc29dcaa363',
  sound: '5c44a0af459c0d43aecb140c6bd0742c',
  vector: '63a7f039073fe1509c65a273c85eaa95',
  birds: ['34b9ec126056437a133e5e5ac27b900b', 'ab264c93d6e2535263d329a14be18630'],
  pop: 'ebec776fc2324536674a40f07a578d88'
};
