/** Adds a source to one directive of a Content-Security-Policy, and takes nothing away from the rest. */
export function allowSource(policy: string, directive: 'connect-src' | 'img-src', source: string): string {
  return policy
    .split(',')
    .map(one => {
      const rules = one
        .split(';')
        .map(rule => rule.trim().split(/\s+/))
        .filter(([name]) => name);
      const find = (name: string): string[] | undefined => rules.find(rule => rule[0].toLowerCase() === name);
      const present = find(directive);
      const fallback = find('default-src');
      const sources = (present ?? fallback)?.slice(1).filter(s => s.toLowerCase() !== "'none'");
      if (present) present.splice(1, Infinity, ...sources!, source);
      // Without a default everything is allowed already.
      else if (fallback) rules.push([directive, ...sources!, source]);
      return rules.map(rule => rule.join(' ')).join('; ');
    })
    .join(', ');
}
