/**
 * The look of the shell's parts: the application's colours and type, kept apart from its style sheets, since the
 * splash and sign-on pages have none of them.
 */
const variables = `
  :host {
    --black: #0b0909;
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

/**
 * The host element stands in the page's own tree, where the page's rules would normally win over
 * `:host`. Among `!important` declarations the shadow tree wins instead, so each one here carries
 * it. `all: initial` has to come first, since it would otherwise reset the colour scheme and the
 * font again; custom properties are exempt from `all`, so the variables survive. The `*` rule
 * takes away focus outlines, and the later strings show focus by a background or an outline of
 * their own. `[hidden]` needs `!important` because a class that sets `display: flex`, such as
 * `.item`, would otherwise keep a hidden element visible.
 */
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

/**
 * `display: flex` stands only under `:popover-open`: in `.bar` itself it would beat the browser's
 * rule that hides a closed popover. A title fills the bar exactly: 23px of line, two margins of
 * 3px and the 1px border make 30px. `[aria-disabled]` matches by presence, so even the value
 * "false" dims an entry, while `aria-expanded` counts only as "true". An expanded item keeps its
 * grey while focused, since its rule has equal weight to `.item:focus` and comes later.
 * `.with-ticks` gives each tick its space, so that labels line up. In a window 400px wide, a menu
 * gets at most 392px.
 */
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

/* As the dialogs of the application's own pages: black, a large centred title, square buttons. */
const dialogs = `
  dialog {
    position: fixed;
    inset: 0;
    max-width: calc(100vw - 24px);
    max-height: calc(100vh - 24px);
    margin: auto;
    border: 1px solid var(--line);
    overflow: hidden;
    background: var(--black);
    box-shadow: var(--shadow);
    font-size: 16px;
  }

  dialog[open] { display: flex; flex-direction: column; }
  dialog::backdrop { background: var(--veil); backdrop-filter: blur(8px); }

  @media (prefers-reduced-motion: no-preference) {
    dialog { animation: appear 0.2s; }
    dialog::backdrop { animation: appear 0.2s; }
    @keyframes appear { from { opacity: 0; } }
  }

  h2 { font-size: 28px; font-weight: 700; line-height: 1.2; letter-spacing: -0.01em; overflow-wrap: anywhere; text-wrap: balance; }

  footer {
    display: flex;
    flex: none;
    flex-wrap: wrap;
    justify-content: center;
    gap: 16px;
  }

  button, input {
    height: 38px;
    border: 1px solid var(--border);
    color: inherit;
    font: inherit;
  }

  button {
    display: inline-flex;
    align-items: center;
    justify-content: center;
    gap: 8px;
    min-width: 88px;
    padding: 0 20px;
    border-color: var(--text);
    background: transparent;
    font-weight: 700;
    white-space: nowrap;
  }

  button.main { border-color: var(--accent-dark); background: var(--accent-dark); }
  button:is(:hover, :focus-visible):where(:enabled) { border-color: var(--text); background: var(--text); color: #000; }
  button:active:where(:enabled) { border-color: var(--text); background: #000; color: var(--text); }
  button:disabled { border-color: var(--border); background: transparent; color: var(--off); }
  button:focus-visible, input:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }

  input {
    min-width: 0;
    padding: 0 10px;
    background: var(--ground);
    cursor: text;
    user-select: text;
  }

  input::selection { background: var(--accent-dark); }

  .message { width: 560px; padding: 40px; text-align: center; }
  .message header { display: flex; flex: none; gap: 14px; justify-content: center; max-height: 50%; overflow: auto; }
  .message header .icon { width: 32px; height: 32px; color: var(--accent); }
  .message.warning header .icon { color: var(--warning); }
  .message.error header .icon { color: var(--error); }
  .message .text {
    min-height: 0;
    margin: 24px 0 40px;
    overflow: auto;
    line-height: 1.5;
    overflow-wrap: anywhere;
    white-space: pre-line;
    user-select: text;
  }
  .message .detail { color: var(--quiet); }
  .message p { text-wrap: balance; }
  .message p + .detail { margin-top: 8px; }

  @media (max-height: 400px) {
    .message { padding: 24px; }
    .message .text { margin: 16px 0 24px; }
  }
`

/**
 * The size gives way to the limits set for `dialog`: in a window 600px wide the chooser is 576px
 * wide. `min-height: 0` on `.columns` and `.folders` lets them shrink below their content, so long
 * lists scroll and the footer stays in view. Right-to-left direction puts the ellipsis of a long
 * path at its left end, and `text-align: left` keeps a short one at the left all the same. The
 * automatic margin of `button.quiet` pushes the buttons after it to the far end. The `h2` rule for
 * low windows names no dialog, so it shrinks the titles of message boxes, too.
 */
const chooser = `
  .chooser { width: 720px; height: 540px; }
  .chooser header { padding: 24px 24px 16px; text-align: center; }

  .path { display: flex; flex: none; gap: 8px; padding: 0 24px 16px; }
  .path input { flex: 1; }
  button.icon-only { min-width: 38px; padding: 0; border-color: var(--border); }

  .columns { display: flex; flex: 1; min-height: 0; border-block: 1px solid var(--line); }

  nav { flex: none; width: 216px; padding: 8px 0; border-right: 1px solid var(--line); overflow: auto; }

  nav button {
    justify-content: start;
    width: 100%;
    padding: 0 24px;
    border-color: transparent;
    font-weight: 400;
  }

  nav button:is(:hover, :focus-visible) { border-color: transparent; background: var(--raised); color: inherit; }
  nav button[aria-current='true'] { color: var(--accent-light); }
  nav span, .folders span { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

  .content { display: flex; flex: 1; flex-direction: column; min-width: 0; }

  .new { display: flex; flex: none; flex-wrap: wrap; gap: 8px; padding: 8px; border-bottom: 1px solid var(--line); }
  .new input { flex: 1; }
  .new span { width: 100%; color: var(--error); font-size: 14px; }
  .new span:empty { display: none; }

  .folders { flex: 1; min-height: 0; padding: 8px 0; overflow: auto; }
  .folders p { padding: 24px 16px; color: var(--quiet); text-align: center; }

  [role='option'] { display: flex; align-items: center; gap: 10px; height: 34px; padding: 0 16px; }
  [role='option'] .icon { color: var(--quiet); }
  [role='option']:hover { background: var(--raised); }
  [role='option'][aria-selected='true'] { background: var(--accent-ground); }
  [role='option'][aria-selected='true'] .icon { color: var(--accent); }

  /* Inside the frame that cuts them off. */
  nav button:focus-visible, .folders:focus-visible { outline: 2px solid var(--accent); outline-offset: -2px; }

  output {
    display: flex;
    flex: none;
    gap: 6px;
    min-height: 20px;
    margin: 16px 24px 0;
    color: var(--quiet);
    font-size: 14px;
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

  .chooser footer { justify-content: end; padding: 16px 24px 24px; }
  button.quiet { margin-right: auto; padding: 0; border-color: transparent; }
  button.quiet:is(:hover, :focus-visible) { border-color: transparent; background: transparent; color: var(--accent-light); }

  @media (max-height: 400px) {
    h2 { font-size: 20px; }
    .chooser header { padding: 8px 24px; }
    .path { padding-bottom: 8px; }
    output { margin-top: 8px; }
    .chooser footer { padding: 8px 24px; }
  }
`

/** As a constructed sheet: the pages' security policy allows no style elements. */
export function createStyleSheet(): CSSStyleSheet {
  // Each call makes a new sheet, which has no effect until a root adopts it. Only the document in
  // which it was constructed, and shadow roots within that document, can adopt it.
  const sheet = new CSSStyleSheet()
  // The order of the strings counts where two rules have equal weight. In a window 400px high or
  // lower, `h2` gets 20px from `chooser` only because that comes after the 28px in `dialogs`. The
  // place of `variables` is free, since `var()` is resolved per element and not while parsing.
  // `replaceSync` drops a rule that it can't parse without throwing, so a typing mistake shows
  // only on the screen, and a brace left open in one string also swallows rules of the next.
  sheet.replaceSync([variables, base, menus, dialogs, chooser].join('\n'))
  // This belongs in a shadow root: the variables and the font are set on `:host`, which matches
  // nothing when a document adopts the sheet, and each `var()` would then be without its value.
  return sheet
}
