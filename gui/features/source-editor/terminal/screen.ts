import {FitAddon} from '@xterm/addon-fit';
import {Unicode11Addon} from '@xterm/addon-unicode11';
import {Terminal, type ITheme, type IUnicodeVersionProvider} from '@xterm/xterm';
import {errorText} from '../../../../common/error-text';
import {keyName} from '../../../../ui/commands/key-strings';
import {REPO_DIR} from '../../version-control/git-operations';
import {CODE_FONT} from '../monaco';
import {cellAfter, InputLine} from './input-line';
import {runTerminalLine} from './run-line';

const CYAN = '\u001B[36m';
const RED = '\u001B[31m';
const BOLD = '\u001B[1m';
const RESET = '\u001B[0m';
const CLEAR_BELOW = '\u001B[J';

/** How many cells a letter takes, as the terminal counts them. */
const widths = new Promise<IUnicodeVersionProvider>(resolve => {
  new Unicode11Addon().activate({unicode: {register: resolve}} as unknown as Terminal);
});

/** A shell over the working tree: takes lines, runs them, and shows what they say. */
export class Screen {
  readonly #terminal: Terminal;
  readonly #fit = new FitAddon();
  readonly #line = new InputLine();
  #widths!: IUnicodeVersionProvider;
  #cwd = REPO_DIR;
  #isRunning = false;
  /** What stands on the screen before the cursor, from the beginning of the prompt. */
  #drawn = '';

  /**
   * `onChange` is told, and awaited, when a line has changed the working tree. `prepare` writes into that what the project
   * has changed.
   */
  constructor(
    readonly box: HTMLElement,
    theme: ITheme,
    readonly prepare: () => Promise<unknown>,
    readonly onChange: () => unknown
  ) {
    this.#terminal = new Terminal({
      allowProposedApi: true,
      convertEol: true,
      cursorBlink: true,
      fontFamily: CODE_FONT,
      fontSize: 12,
      lineHeight: 1,
      theme
    });
    this.#terminal.loadAddon(this.#fit);
    this.#terminal.loadAddon(new Unicode11Addon());
    this.#terminal.unicode.activeVersion = '11';
    this.#terminal.attachCustomKeyEventHandler(event => this.#leavesToPage(event));
    this.#terminal.open(box);
  }

  async start(): Promise<void> {
    this.#widths = await widths;
    this.fit();
    this.#terminal.writeln(`${BOLD}Ovelt Plinken shell${RESET} - type help or git help`);
    this.#draw();
    this.#terminal.onData(data => this.#take(data));
  }

  fit(): void {
    if (this.box.clientWidth && this.box.clientHeight) this.#fit.fit();
  }
  setTheme(theme: ITheme): void {
    this.#terminal.options.theme = theme;
  }
  focus(): void {
    this.#terminal.focus();
  }
  dispose(): void {
    this.#terminal.dispose();
  }

  /** Copies and pastes as everywhere else. Without a selection Ctrl+C is the shell's. */
  #leavesToPage(event: KeyboardEvent): boolean {
    const key = keyName(event);
    // It means nothing here, and the keyboard needs a way out.
    if (key === 'tab') return false;
    if (event.type !== 'keydown' || !event.ctrlKey || event.altKey) return true;
    if (key === 'v') return false;
    if (key !== 'c' || !this.#terminal.hasSelection()) return true;
    void navigator.clipboard.writeText(this.#terminal.getSelection());
    this.#terminal.clearSelection();
    event.preventDefault();
    return false;
  }

  #take(data: string): void {
    if (this.#isRunning) return;
    const line = this.#line;
    switch (data) {
      case '\r':
        void this.#submit();
        return;
      case '\u007F':
        line.deleteBack();
        break;
      case '\u0003':
        this.#moveToEnd();
        line.set('');
        this.#terminal.write('^C\n');
        this.#drawn = '';
        break;
      case '\u001B[D':
        line.moveBack();
        break;
      case '\u001B[C':
        line.moveOn();
        break;
      case '\u001B[A':
        line.recall(-1);
        break;
      case '\u001B[B':
        line.recall(1);
        break;
      default:
        if (data < ' ') return;
        line.insert(data.replace(/\r\n?/g, '\n'));
    }
    this.#draw();
  }

  #cell(text: string) {
    return cellAfter(text, this.#terminal.cols, codePoint => this.#widths.wcwidth(codePoint));
  }

  /** Prompt and line anew, also where they take several rows. */
  #draw(): void {
    const {text, cursor} = this.#line;
    const prompt = `${this.#cwd} $ `;
    const up = this.#cell(this.#drawn).row;
    const end = this.#cell(prompt + text);
    this.#drawn = prompt + text.slice(0, cursor);
    const at = this.#cell(this.#drawn);
    this.#terminal.write(
      [
        up && `\u001B[${up}A`,
        `\r${CLEAR_BELOW}${CYAN}${this.#cwd}${RESET} $ ${text}`,
        // A full row is left only by the next letter.
        end.column === 0 && text && !text.endsWith('\n') && ' \r',
        end.row > at.row && `\u001B[${end.row - at.row}A`,
        '\r',
        at.column && `\u001B[${at.column}C`
      ]
        .filter(Boolean)
        .join('')
    );
  }

  #moveToEnd(): void {
    this.#line.cursor = this.#line.text.length;
    this.#draw();
  }

  async #submit(): Promise<void> {
    this.#moveToEnd();
    const line = this.#line.submit();
    this.#terminal.write('\n');
    this.#drawn = '';
    if (line) {
      this.#isRunning = true;
      try {
        await this.#run(line);
      } catch (error) {
        this.#terminal.write(`${RED}${errorText(error)}${RESET}\n`);
      }
      this.#isRunning = false;
    }
    this.#draw();
  }

  async #run(line: string): Promise<void> {
    const {stdout, stderr, worktreeChanged, cwd} = await runTerminalLine(line, this.#cwd, this.prepare);
    this.#cwd = cwd;
    this.#terminal.write(stdout);
    if (stderr) this.#terminal.write(`${RED}${stderr}${RESET}`);
    if (worktreeChanged) await this.onChange();
  }
}
