// Registers a Clock extension whose blocks tell the local time, count the seconds to a time of
// day, and test whether the hour lies in a range. Each opcode in getInfo names the method that
// answers it, so the two must change together. No state is kept: every call reads the clock
// afresh.
(Scratch => {
  'use strict';

  const {translate} = Scratch;
  translate.setup({
    'zh-cn': {
      _Clock: '时钟',
      '_time as [FORM]': '时间，格式为 [FORM]',
      '_seconds until [HOUR] : [MINUTE]': '距 [HOUR] : [MINUTE] 还有几秒',
      '_is it between [FROM] and [TO] o\'clock?': '现在是 [FROM] 点到 [TO] 点之间吗？'
    }
  });

  class Clock {
    getInfo() {
      return {
        id: 'oveltclock',
        name: translate('Clock'),
        color1: '#2b8a8e',
        blocks: [
          {opcode: 'time', blockType: Scratch.BlockType.REPORTER, text: translate('time as [FORM]'),
            arguments: {FORM: {type: Scratch.ArgumentType.STRING, menu: 'forms'}}},
          {opcode: 'secondsUntil', blockType: Scratch.BlockType.REPORTER, text: translate('seconds until [HOUR] : [MINUTE]'),
            arguments: {HOUR: {type: Scratch.ArgumentType.NUMBER, defaultValue: 12}, MINUTE: {type: Scratch.ArgumentType.NUMBER, defaultValue: 0}}},
          {opcode: 'isBetween', blockType: Scratch.BlockType.BOOLEAN, text: translate('is it between [FROM] and [TO] o\'clock?'),
            arguments: {FROM: {type: Scratch.ArgumentType.NUMBER, defaultValue: 8}, TO: {type: Scratch.ArgumentType.NUMBER, defaultValue: 13}}}
        ],
        menus: {forms: {acceptReporters: true, items: ['13:05', '13:05:09', '1:05 pm']}}
      };
    }

    time({FORM}) {
      const now = new Date();
      const two = number => String(number).padStart(2, '0');
      const minutes = two(now.getMinutes());
      // Hour 0 and hour 12 both leave 0 after the division and become 12, with am or pm telling
      // them apart; 13 becomes 1.
      if (FORM === '1:05 pm') return `${now.getHours() % 12 || 12}:${minutes} ${now.getHours() < 12 ? 'am' : 'pm'}`;
      // Since the menu accepts reporters, any unknown format lands here and gives hours and
      // minutes.
      return `${two(now.getHours())}:${minutes}${FORM === '13:05:09' ? `:${two(now.getSeconds())}` : ''}`;
    }

    secondsUntil({HOUR, MINUTE}) {
      const now = new Date();
      const then = new Date(now);
      then.setHours(Scratch.Cast.toNumber(HOUR), Scratch.Cast.toNumber(MINUTE), 0, 0);
      // A time already past today means tomorrow's, so the result isn't negative.
      if (then < now) then.setDate(then.getDate() + 1);
      // Rounds up: with 29.5 seconds left it says 30, and 0 only at the moment itself.
      return Math.ceil((then - now) / 1000);
    }

    isBetween({FROM, TO}) {
      const now = new Date();
      const hour = now.getHours() + now.getMinutes() / 60;
      const [from, to] = [FROM, TO].map(Scratch.Cast.toNumber);
      // A range from 22 to 6 passes midnight, so 23.5 (half past eleven) and 5 are both inside.
      // The end is excluded, and equal bounds give an empty range.
      return from <= to ? hour >= from && hour < to : hour >= from || hour < to;
    }
  }

  Scratch.extensions.register(new Clock());
})(Scratch);
