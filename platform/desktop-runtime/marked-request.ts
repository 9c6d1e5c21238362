/**
 * Pages learn neither where a redirect leads that they do not follow, nor whether a server has answered what they may not
 * read. For a request whose address ends in "#", this and a text of its own, the runtime can tell.
 */
export const MARK = 'ovelt-request-';

export interface MarkedAnswer {
  status: number;
  location?: string;
}
