/*
 * Defines the tags of the libraries with their labels and icons, and which of them a window
 * offers. The keys of the labels make up the tag type, and the icon table is typed by it, so a tag
 * without an icon does not compile. Sprites, backdrops and tutorials have fixed lists, in the
 * order in which they are to be shown; a list can also be drawn from the data.
 */
import {
  ALargeSmall,
  Apple,
  Brush,
  Clapperboard,
  BookOpen,
  Drum,
  Fish,
  Gamepad2,
  Grid3x3,
  Laugh,
  LayoutGrid,
  Mic,
  Music,
  Music2,
  PawPrint,
  Repeat,
  Rocket,
  Shirt,
  Sofa,
  Sparkles,
  Trees,
  User,
  Volleyball,
  WandSparkles,
  type LucideIcon
} from 'lucide-react';
import {defineMessages, type MessageDescriptor} from 'react-intl';
import {DanceIcon} from './dance-icon';

/**
 * The order of the keys matters: `usedTags` returns its tags in it. Keys are lowercase because
 * `findItems` compares them with the lowercased tags of an item.
 */
const labels = defineMessages({
  all: {id: 'gui.library.allTag', defaultMessage: 'All'},
  animals: {id: 'gui.libraryTags.animals', defaultMessage: 'Animals'},
  dance: {id: 'gui.libraryTags.dance', defaultMessage: 'Dance'},
  effects: {id: 'gui.libraryTags.effects', defaultMessage: 'Effects'},
  fantasy: {id: 'gui.libraryTags.fantasy', defaultMessage: 'Fantasy'},
  fashion: {id: 'gui.libraryTags.fashion', defaultMessage: 'Fashion'},
  food: {id: 'gui.libraryTags.food', defaultMessage: 'Food'},
  indoors: {id: 'gui.libraryTags.indoors', defaultMessage: 'Indoors'},
  loops: {id: 'gui.libraryTags.loops', defaultMessage: 'Loops'},
  music: {id: 'gui.libraryTags.music', defaultMessage: 'Music'},
  notes: {id: 'gui.libraryTags.notes', defaultMessage: 'Notes'},
  outdoors: {id: 'gui.libraryTags.outdoors', defaultMessage: 'Outdoors'},
  patterns: {id: 'gui.libraryTags.patterns', defaultMessage: 'Patterns'},
  people: {id: 'gui.libraryTags.people', defaultMessage: 'People'},
  percussion: {id: 'gui.libraryTags.percussion', defaultMessage: 'Percussion'},
  space: {id: 'gui.libraryTags.space', defaultMessage: 'Space'},
  sports: {id: 'gui.libraryTags.sports', defaultMessage: 'Sports'},
  underwater: {id: 'gui.libraryTags.underwater', defaultMessage: 'Underwater'},
  voice: {id: 'gui.libraryTags.voice', defaultMessage: 'Voice'},
  wacky: {id: 'gui.libraryTags.wacky', defaultMessage: 'Wacky'},
  animation: {id: 'gui.libraryTags.animation', defaultMessage: 'Animation'},
  art: {id: 'gui.libraryTags.art', defaultMessage: 'Art'},
  games: {id: 'gui.libraryTags.games', defaultMessage: 'Games'},
  stories: {id: 'gui.libraryTags.stories', defaultMessage: 'Stories'},
  letters: {id: 'gui.libraryTags.letters', defaultMessage: 'Letters'}
});

/**
 * Besides the tags of items it includes `all`, which stands for no filter.
 */
export type Tag = keyof typeof labels;

const icons: Record<Tag, LucideIcon> = {
  all: LayoutGrid,
  animals: PawPrint,
  dance: DanceIcon,
  effects: Sparkles,
  fantasy: WandSparkles,
  fashion: Shirt,
  food: Apple,
  indoors: Sofa,
  loops: Repeat,
  music: Music,
  notes: Music2,
  outdoors: Trees,
  patterns: Grid3x3,
  people: User,
  percussion: Drum,
  space: Rocket,
  sports: Volleyball,
  underwater: Fish,
  voice: Mic,
  wacky: Laugh,
  animation: Clapperboard,
  art: Brush,
  games: Gamepad2,
  stories: BookOpen,
  letters: ALargeSmall
};

export const tagLabel = (tag: Tag): MessageDescriptor => labels[tag];
export const tagIcon = (tag: Tag): LucideIcon => icons[tag];

/**
 * `all` is absent because the window puts it before the tags it is given; a second one would
 * repeat its React key.
 */
export const spriteTags: readonly Tag[] = [
  'animals',
  'people',
  'fantasy',
  'dance',
  'music',
  'sports',
  'food',
  'fashion',
  'letters'
];
export const backdropTags: readonly Tag[] = [
  'fantasy',
  'music',
  'sports',
  'outdoors',
  'indoors',
  'space',
  'underwater',
  'patterns'
];
export const tutorialTags: readonly Tag[] = ['animation', 'art', 'music', 'games', 'stories'];

/** The tags that something in the list has. */
export const usedTags = (list: ReadonlyArray<{tags: readonly string[]}>): Tag[] => {
  const used = new Set(list.flatMap(({tags}) => tags));
  // Going through the labels drops tags without one and settles the order: items with `wacky` and
  // then `animals` give `animals`, `wacky`.
  return (Object.keys(labels) as Tag[]).filter(tag => used.has(tag));
};
