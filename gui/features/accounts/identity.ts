/** What the user is called: by the account, or else by the project. */
interface IdentitySources {
  local: string;
  talvo: string;
}

const sources: IdentitySources = {local: '', talvo: ''};

export function setIdentitySources(source: Partial<IdentitySources>): void {
  Object.assign(sources, source);
}

export const getDisplayName = (): string => sources.talvo || sources.local || 'player';
