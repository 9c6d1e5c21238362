/*
 * Holds the built-in tutorials as plain data, which the tutorial card shows step by step. Each
 * tutorial has a translated name, a picture for links to it, a tag for the library and its steps
 * in order. The last step of each has no title or picture but deckIds, for which the card shows
 * links to other tutorials. Those ids must be keys of this same object, since the card leaves out
 * ids that it does not find. Each tutorial also needs an English picture under its own id.
 */
import {createElement} from 'react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {stepPicture} from './step-pictures';

/**
 * The number in a key is the place of the step in its tutorial. There is no meet1, because that
 * tutorial begins with the same step as the first and uses fly1; a change to fly1 therefore shows
 * in both. The words must fit the picture with which the step is paired below.
 */
const texts = defineMessages({
  fly: {id: 'vn.tutorials.fly', defaultMessage: 'Make a bird fly'},
  fly1: {id: 'vn.tutorials.fly.1', defaultMessage: 'Begin with the green flag'},
  fly2: {id: 'vn.tutorials.fly.2', defaultMessage: 'Change the costume again and again'},
  fly3: {id: 'vn.tutorials.fly.3', defaultMessage: 'Wait a little each time'},
  fly4: {id: 'vn.tutorials.fly.4', defaultMessage: 'Let the bird move'},
  fly5: {id: 'vn.tutorials.fly.5', defaultMessage: 'Turn it round at the edge'},
  fly6: {id: 'vn.tutorials.fly.6', defaultMessage: 'Click the green flag: it flies!'},

  star: {id: 'vn.tutorials.star', defaultMessage: 'Draw a star of many colors'},
  star1: {
    id: 'vn.tutorials.star.1',
    defaultMessage: 'Click "Add Extension" below the blocks, choose the pen and close the window'
  },
  star2: {id: 'vn.tutorials.star.2', defaultMessage: 'Clear the stage and put the pen down'},
  star3: {id: 'vn.tutorials.star.3', defaultMessage: 'Move and turn 36 times'},
  star4: {id: 'vn.tutorials.star.4', defaultMessage: 'Change the color after each line'},
  star5: {id: 'vn.tutorials.star.5', defaultMessage: 'Click the green flag and watch'},

  piano: {id: 'vn.tutorials.piano', defaultMessage: 'Play music with your keyboard'},
  piano1: {
    id: 'vn.tutorials.piano.1',
    defaultMessage: 'Click "Add Extension" below the blocks, choose music and close the window'
  },
  piano2: {id: 'vn.tutorials.piano.2', defaultMessage: 'Give the key A a note'},
  piano3: {id: 'vn.tutorials.piano.3', defaultMessage: 'Give other keys other notes'},
  piano4: {id: 'vn.tutorials.piano.4', defaultMessage: 'Press the keys: play a song!'},

  catch: {id: 'vn.tutorials.catch', defaultMessage: 'Catch the bird'},
  catch1: {id: 'vn.tutorials.catch.1', defaultMessage: 'Make a variable that counts, and call it "score"'},
  catch2: {id: 'vn.tutorials.catch.2', defaultMessage: 'Begin each game with 0'},
  catch3: {id: 'vn.tutorials.catch.3', defaultMessage: 'Let the bird hop about'},
  catch4: {id: 'vn.tutorials.catch.4', defaultMessage: 'Count when somebody clicks it'},
  catch5: {id: 'vn.tutorials.catch.5', defaultMessage: 'Click the green flag, then the bird'},

  meet: {id: 'vn.tutorials.meet', defaultMessage: 'A bird that knows your name'},
  meet2: {id: 'vn.tutorials.meet.2', defaultMessage: 'Ask a question'},
  meet3: {id: 'vn.tutorials.meet.3', defaultMessage: 'Say hello with the answer'},
  meet4: {id: 'vn.tutorials.meet.4', defaultMessage: 'Let the bird fly away'},
  meet5: {id: 'vn.tutorials.meet.5', defaultMessage: 'Click the green flag and write your name'}
});

/**
 * Makes an element and not a string: this runs when the module loads, where no language is known
 * yet. FormattedMessage looks the text up when it is rendered, so the same data serve all
 * languages.
 */
const text = (message: MessageDescriptor) => createElement(FormattedMessage, message);
/**
 * image stays a key here, and the card turns it into an address with the language of the moment.
 * For "fly-2" in "de" it looks for pictures/de/fly-2.webp and then for pictures/en/fly-2.webp. The
 * img of a tutorial is already an address, taken without a language and so from the English
 * folder.
 */
const step = (message: MessageDescriptor, image: string) => ({title: text(message), image});

/** One for each tag of the library. `gui/testing/tutorials` says what their pictures show. */
export const tutorials = {
  fly: {
    name: text(texts.fly),
    img: stepPicture('fly')!,
    tags: ['animation'],
    steps: [
      step(texts.fly1, 'fly-1'),
      step(texts.fly2, 'fly-2'),
      step(texts.fly3, 'fly-3'),
      step(texts.fly4, 'fly-4'),
      step(texts.fly5, 'fly-5'),
      step(texts.fly6, 'fly-run'),
      {deckIds: ['catch', 'meet']}
    ]
  },
  star: {
    name: text(texts.star),
    img: stepPicture('star')!,
    tags: ['art'],
    steps: [
      step(texts.star1, 'add-pen'),
      step(texts.star2, 'star-2'),
      step(texts.star3, 'star-3'),
      step(texts.star4, 'star-4'),
      step(texts.star5, 'star-run'),
      {deckIds: ['piano', 'fly']}
    ]
  },
  piano: {
    name: text(texts.piano),
    img: stepPicture('piano')!,
    tags: ['music'],
    steps: [
      step(texts.piano1, 'add-music'),
      step(texts.piano2, 'piano-2'),
      step(texts.piano3, 'piano-3'),
      step(texts.piano4, 'piano-run'),
      {deckIds: ['star', 'catch']}
    ]
  },
  catch: {
    name: text(texts.catch),
    img: stepPicture('catch')!,
    tags: ['games'],
    steps: [
      step(texts.catch1, 'make-variable'),
      step(texts.catch2, 'catch-2'),
      step(texts.catch3, 'catch-3'),
      step(texts.catch4, 'catch-4'),
      step(texts.catch5, 'catch-run'),
      {deckIds: ['fly', 'piano']}
    ]
  },
  meet: {
    name: text(texts.meet),
    img: stepPicture('meet')!,
    tags: ['stories'],
    steps: [
      step(texts.fly1, 'meet-1'),
      step(texts.meet2, 'meet-2'),
      step(texts.meet3, 'meet-3'),
      step(texts.meet4, 'meet-4'),
      step(texts.meet5, 'meet-run'),
      {deckIds: ['catch', 'star']}
    ]
  }
};
