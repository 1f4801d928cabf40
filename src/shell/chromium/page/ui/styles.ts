/**
 * The look of the shell's parts: the application's colours and type, kept apart from its style sheets, since the
 * splash and sign-on pages have none of them.
 */
const variables = `
  :host {
    --ground: #151211;
    --raised: #1f1b19;
    --line: #36302c;
    --border: #756c65;
    --text: #faf7f3;
    --quiet: #a39b92;
    --off: #756c65;
    --accent: #ff7a2b;
    --accent-light: #ffa366;
    --accent-dark: #c4470a;
    --accent-ground: rgb(255 122 43 / 18%);
    --error: #ff5964;
    --warning: #ffcf4a;
    --veil: rgb(0 0 0 / 60%);
    --radius: 2px;
    --shadow: 0 12px 40px rgb(0 0 0 / 60%);
  }
`

const base = `
  :host {
    all: initial !important;
    color-scheme: dark !important;
    font: 14px/1.4 CiravelSans, system-ui, sans-serif !important;
    -webkit-font-smoothing: antialiased !important;
  }

  *, *::before, *::after {
    box-sizing: border-box;
    margin: 0;
    padding: 0;
    outline: none;
  }

  [hidden] { display: none !important; }

  .bar, .menu, dialog {
    color: var(--text);
    cursor: default;
    user-select: none;
  }

  .icon {
    flex: none;
    width: 16px;
    height: 16px;
    fill: none;
    stroke: currentcolor;
    stroke-width: 1.4;
    stroke-linecap: round;
    stroke-linejoin: round;
  }

  .menu, .folders, .text, nav {
    scrollbar-width: thin;
    scrollbar-color: var(--border) transparent;
  }
`

const menus = `
  .bar {
    position: fixed;
    inset: 0 0 auto;
    width: 100%;
    height: 30px;
    padding: 0 6px;
    border: 0;
    border-bottom: 1px solid var(--line);
    overflow: hidden;
    background: var(--ground);
    font-size: 13px;
    white-space: nowrap;
  }

  .bar:popover-open { display: flex; }

  .title {
    margin: 3px 0;
    padding: 0 10px;
    border-radius: var(--radius);
    line-height: 23px;
  }

  .title:hover, .title:focus { background: var(--line); }
  .title[aria-expanded='true'] { background: var(--accent-ground); color: var(--accent-light); }
  .title[aria-disabled] { color: var(--off); }

  u { text-decoration: none; }
  .keyboard u { text-decoration: underline; text-underline-offset: 2px; }

  .menu-layer {
    position: fixed;
    inset: 0;
    width: 100%;
    height: 100%;
    border: 0;
    overflow: hidden;
    background: none;
  }

  .menu {
    position: fixed;
    min-width: 190px;
    max-width: min(460px, calc(100vw - 8px));
    padding: 5px;
    border: 1px solid var(--line);
    border-radius: var(--radius);
    overflow: hidden auto;
    background: var(--raised);
    box-shadow: var(--shadow);
    font-size: 13px;
  }

  .item {
    display: flex;
    align-items: center;
    min-height: 28px;
    padding: 4px 10px;
    border-radius: var(--radius);
  }

  .item:focus { background: var(--accent-ground); }
  .item[aria-expanded='true'] { background: var(--line); }
  .item[aria-disabled] { color: var(--off); }
  .item[aria-disabled]:focus { background: var(--line); }
  .item .label { flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  .item .keys { padding-left: 32px; color: var(--quiet); font-size: 12px; }
  .item[aria-disabled] .keys { color: inherit; }
  .item .next { width: 12px; height: 12px; margin: 0 -4px 0 24px; color: var(--quiet); }

  .tick { display: none; flex: none; width: 16px; height: 16px; margin: 0 8px 0 -2px; color: var(--accent); }
  .with-ticks .tick { display: block; }

  .line { height: 1px; margin: 5px 10px; background: var(--line); }
`

const dialogs = `
  dialog {
    position: fixed;
    inset: 0;
    max-width: calc(100vw - 24px);
    max-height: calc(100vh - 24px);
    margin: auto;
    border: 1px solid var(--line);
    border-radius: var(--radius);
    overflow: hidden;
    background: var(--raised);
    box-shadow: var(--shadow);
  }

  dialog[open] { display: flex; flex-direction: column; }
  dialog::backdrop { background: var(--veil); }

  @media (prefers-reduced-motion: no-preference) {
    dialog { animation: appear 0.12s ease-out; }
    dialog::backdrop { animation: appear 0.12s ease-out; }
    @keyframes appear { from { opacity: 0; } }
  }

  h2 { font-size: 16px; font-weight: 700; line-height: 1.35; overflow-wrap: anywhere; }

  footer {
    display: flex;
    flex: none;
    flex-wrap: wrap;
    justify-content: flex-end;
    gap: 8px;
  }

  button, input {
    height: 32px;
    border: 1px solid var(--border);
    border-radius: var(--radius);
    color: inherit;
    font: inherit;
  }

  button {
    display: inline-flex;
    align-items: center;
    justify-content: center;
    gap: 8px;
    min-width: 88px;
    padding: 0 16px;
    background: transparent;
    white-space: nowrap;
  }

  button.main { border-color: var(--accent-dark); background: var(--accent-dark); font-weight: 700; }
  button:hover:where(:enabled), button.main:hover:where(:enabled) { border-color: var(--text); background: var(--text); color: #000; }
  button:active:where(:enabled), button.main:active:where(:enabled) { border-color: var(--text); background: #000; color: var(--text); }
  button:disabled { border-color: var(--line); background: transparent; color: var(--off); }
  button:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }

  input {
    min-width: 0;
    padding: 0 10px;
    background: var(--ground);
    cursor: text;
    user-select: text;
  }

  input::selection { background: var(--accent-dark); }
  input:focus { border-color: var(--accent); }

  .message { width: 460px; padding: 22px 24px 20px; }
  .message header { display: flex; flex: none; gap: 14px; max-height: 50%; overflow: auto; }
  .message header .icon { width: 24px; height: 24px; color: var(--accent); }
  .message.warning header .icon { color: var(--warning); }
  .message.error header .icon { color: var(--error); }
  .message .text {
    min-height: 0;
    margin: 8px 0 20px 38px;
    overflow: auto;
    overflow-wrap: anywhere;
    white-space: pre-line;
    user-select: text;
  }
  .message .detail { color: var(--quiet); }
  .message p + .detail { margin-top: 8px; }
`

const chooser = `
  .chooser { width: 680px; height: 480px; }
  .chooser header { padding: 16px 20px 12px; }

  .path { display: flex; flex: none; gap: 8px; padding: 0 20px 12px; }
  .path input { flex: 1; }
  button.icon-only { min-width: 32px; padding: 0; }

  .columns { display: flex; flex: 1; min-height: 0; border-block: 1px solid var(--line); }

  nav { flex: none; width: 190px; padding: 8px; border-right: 1px solid var(--line); overflow: auto; }

  nav button {
    justify-content: start;
    width: 100%;
    padding: 0 10px;
    border-color: transparent;
  }

  nav button:hover { border-color: transparent; background: var(--line); color: inherit; }
  nav button:focus-visible { outline-offset: -2px; }
  nav button[aria-current='true'] { background: var(--accent-ground); color: var(--accent-light); }
  nav span, .folders span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

  .content { display: flex; flex: 1; flex-direction: column; min-width: 0; background: var(--ground); }

  .new { display: flex; flex: none; flex-wrap: wrap; gap: 8px; padding: 8px; border-bottom: 1px solid var(--line); }
  .new input { flex: 1; }
  .new span { width: 100%; color: var(--error); font-size: 13px; }
  .new span:empty { display: none; }

  .folders { flex: 1; min-height: 0; padding: 8px; overflow: auto; }
  .folders:focus-visible { box-shadow: inset 0 0 0 1px var(--accent); }
  .folders p { padding: 24px 16px; color: var(--quiet); text-align: center; }

  [role='option'] { display: flex; align-items: center; gap: 10px; height: 30px; padding: 0 10px; border-radius: var(--radius); }
  [role='option'] .icon { color: var(--quiet); }
  [role='option']:hover { background: var(--raised); }
  [role='option'][aria-selected='true'] { background: var(--accent-ground); }
  [role='option'][aria-selected='true'] .icon { color: var(--accent); }

  output {
    display: flex;
    flex: none;
    gap: 6px;
    min-height: 20px;
    margin: 10px 20px 0;
    color: var(--quiet);
    font-size: 13px;
    white-space: nowrap;
  }

  /* A path too long for its line loses its beginning. */
  output b {
    flex: 1;
    overflow: hidden;
    color: var(--text);
    font-weight: 400;
    text-align: left;
    text-overflow: ellipsis;
    direction: rtl;
  }

  .chooser footer { padding: 10px 20px 16px; }
  button.quiet { margin: 0 auto 0 -12px; padding: 0 12px; border-color: transparent; }
  button.quiet:hover { border-color: var(--border); }

  @media (max-height: 400px) {
    .chooser header { padding: 10px 20px 8px; }
    .path { padding-bottom: 8px; }
    output { margin-top: 6px; }
    .chooser footer { padding: 6px 20px 10px; }
  }
`

/** As a constructed sheet: the pages' security policy allows no style elements. */
export function createStyleSheet(): CSSStyleSheet {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync([variables, base, menus, dialogs, chooser].join('\n'))
  return sheet
}
