/*
 * Describes tutorials as decks of steps and holds the shared table of them, which starts empty
 * here.
 */
import type {ReactNode} from 'react';

export interface DeckStep {
  title?: ReactNode;
  image?: string;
  video?: string;
  deckIds?: string[];
  trackingPixel?: ReactNode;
}
export interface Deck { name: ReactNode; img: string; steps: DeckStep[] }

/** The built-in tutorials, by id. */
export const decks: Record<string, Deck> = {};
