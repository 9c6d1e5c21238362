const adjectives = ['cool', 'fun', 'epic', 'wild', 'neat', 'rad', 'hot', 'ice', 'big', 'tiny'];
const animals = ['cat', 'dog', 'owl', 'fox', 'bee', 'ant', 'fish', 'bird', 'frog', 'duck'];
const pick = (count: number): number => Math.floor(Math.random() * count);

/** A code that can be said aloud, like "neat-owl-042". */
export const generateRoomCode = (): string =>
  `${adjectives[pick(10)]}-${animals[pick(10)]}-${String(pick(1000)).padStart(3, '0')}`;
