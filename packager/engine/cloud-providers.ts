/*
 * Writes the JavaScript lines by which a packaged page connects its cloud variables. The mode
 * picks one provider for all variables, none, or a choice for each variable, and the special
 * behaviors are added independently of it. Texts from the options go through literal, so they
 * arrive in the script as quoted values.
 */
import {addresses} from '../../ui/desktop/brand';
import {withReachableCloud, type PackagerOptions} from '../options';
import {literal} from './page-values';

/** The start script's lines that connect the project's cloud variables. */
export function connectCloudVariables(given: PackagerOptions): string {
  // Everything below has to use this result and not the given options, the custom providers
  // included.
  const options = withReachableCloud(given);
  const {mode, specialCloudBehaviors, unsafeCloudBehaviors} = options.cloudVariables;
  const connect = {
    ws: () => `scaffolding.addCloudProvider(${makeWebSocketProvider(options)});`,
    local: () => `scaffolding.addCloudProvider(${makeLocalStorageProvider(options)});`,
    custom: () => makeCustomProvider(options),
    '': () => ''
  }[mode];
  // The unsafe behaviors alone are enough to add the line, which then says "unsafe: true".
  const special =
    specialCloudBehaviors || unsafeCloudBehaviors
      ? `scaffolding.addSpecialCloudBehaviors({unsafe: ${literal(Boolean(unsafeCloudBehaviors))}});`
      : '';
  // A mode that the table does not have connects nothing, instead of failing.
  return `${connect?.() ?? ''}\n${special}`;
}

export function makeWebSocketProvider({cloudVariables: {cloudHost}, projectId}: PackagerOptions): string {
  // The address from the brand is passed as a list of one, any other as it was set.
  const address = cloudHost === addresses.cloudData ? [cloudHost] : cloudHost;
  return `new Scaffolding.Cloud.WebSocketProvider(${literal(address)}, ${literal(projectId)})`;
}

/**
 * The project's id is part of the storage key, so projects with different ids do not share their
 * values.
 */
export function makeLocalStorageProvider({projectId}: PackagerOptions): string {
  return `new Scaffolding.Cloud.LocalStorageProvider(${literal(`cloudvariables:${projectId}`)})`;
}

/** Each variable has a mode of its own. */
export function makeCustomProvider(options: PackagerOptions): string {
  const variables = Object.entries(options.cloudVariables.custom);
  const makers = {ws: makeWebSocketProvider, local: makeLocalStorageProvider};
  const lines: string[] = [];
  const created = new Set<string>();
  // A provider is made once for each mode that some variable uses. With "score" and "level" on
  // "ws" and "best" on "local", there are two providers and three overrides.
  for (const [mode, make] of Object.entries(makers)) {
    if (!variables.some(([, chosen]) => chosen === mode)) continue;
    created.add(mode);
    lines.push(`const ${mode}Provider = ${make(options)};`, `scaffolding.addCloudProvider(${mode}Provider);`);
  }
  // Comes after the loop above, since these lines use the constants that it declares. A variable
  // whose mode has no provider is overridden with null. Checking the mode against the created ones
  // also keeps unknown text from becoming part of a constant's name.
  for (const [name, mode] of variables) {
    lines.push(
      `scaffolding.addCloudProviderOverride(${literal(name)}, ${created.has(mode) ? `${mode}Provider` : 'null'});`
    );
  }
  // The braces make a block, which keeps the constants out of the rest of the start script.
  return `{\n${lines.join('\n')}\n}`;
}
