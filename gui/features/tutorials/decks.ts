import type {ReactNode} from 'react';
import {tutorials} from './content/tutorials';

export interface DeckStep {
  title?: ReactNode;
  image?: string;
  video?: string;
  deckIds?: string[];
  trackingPixel?: ReactNode;
}
export interface Deck {
  name: ReactNode;
  img: string;
  steps: DeckStep[];
  /** Those of the tutorial library. */
  tags?: readonly string[];
  hidden?: boolean;
  /** Of a project on the website, which the tutorial is about. */
  requiredProjectId?: string;
  /** Its name in addresses. */
  urlId?: string;
}

/** The built-in tutorials, by id. */
export const decks: Record<string, Deck> = tutorials;
