const adjectives = ['cool', 'fun', 'epic', 'wild', 'neat', 'rad', 'hot', 'ice', 'big', 'tiny'];
const animals = ['cat', 'dog', 'owl', 'fox', 'bee', 'ant', 'fish', 'bird', 'frog', 'duck'];
/** Without those that look like another one. */
const signs = [...'23456789abcdefghjkmnpqrstuvwxyz'];

/** A code that can be said aloud and that no stranger finds by trying, like "neat-owl-7k3f9q". */
export function generateRoomCode(): string {
  const [adjective, animal, ...end] = crypto.getRandomValues(new Uint32Array(8));
  const pick = (from: readonly string[], random: number): string => from[random % from.length];
  return `${pick(adjectives, adjective)}-${pick(animals, animal)}-${end.map(random => pick(signs, random)).join('')}`;
}
