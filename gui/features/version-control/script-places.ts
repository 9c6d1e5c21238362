/** The first line of a script, with its place in the middle. Texts in it may have braces. */
const HEAD = /^((?:when|script|def)\b(?:[^"{\n]|"(?:[^"\\\n]|\\.)*")*?)( at -?[\d.]+[ ,]+-?[\d.]+)?[ \t]*(\{.*)$/gm;

interface Script {
  /** What it begins with and what it does, however that is written. */
  words: string;
  /** Empty where the text does not say one. */
  place: string;
  /** Where in the text the place would stand. */
  at: number;
}

function readScripts(text: string): Script[] {
  return Array.from(text.matchAll(HEAD), ({0: line, 1: start, 2: place = '', 3: body, index}): Script => {
    const end = line.endsWith('}') ? index + line.length : text.indexOf('\n}', index);
    const words = start + body + text.slice(index + line.length, end < 0 ? undefined : end);
    return {words: words.replace(/[\s;}]/g, ''), place, at: index + start.length};
  });
}

/**
 * The text with a place for each script that has been typed without one: that of the same script in the other texts. The
 * project adds it by itself, and it would look like a change beside others.
 */
export function placeScripts(text: string, ...others: string[]): string {
  const scripts = readScripts(text);
  if (scripts.every(({place}) => place)) return text;
  const places = new Map<string, Set<string>>();
  for (const {words, place} of others.flatMap(readScripts)) {
    if (place) places.set(words, (places.get(words) ?? new Set()).add(place));
  }
  // Copies of a script stand in different places.
  for (const {words, place} of scripts) places.get(words)?.delete(place);
  let placed = '';
  let done = 0;
  for (const {words, place, at} of scripts) {
    const [found] = place ? [] : (places.get(words) ?? []);
    if (found === undefined) continue;
    places.get(words)!.delete(found);
    placed += text.slice(done, at) + found;
    done = at;
  }
  return placed + text.slice(done);
}
