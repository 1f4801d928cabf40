/** The page on which a customer signs on: by his card, or by e-mail address and password. */
import { badRequest, html } from '../http/answer'
import type { Answer } from '../http/answer'
import type { Call } from '../http/call'
import { expectQuery } from '../http/call'
import { markup, Markup } from '../http/markup'
import type { Route } from '../http/router'
import { route } from '../http/router'
import type { Operator } from '../operator'
import { accounts, password } from './accounts'
import type { Account } from './accounts'
import { sessionCookie, sessionLife } from './sessions'
import styles from './sign-on.css?raw'

/** Remembers the last e-mail address for the form. */
export const mailCookie = 'quorix_mail'

export function signOnPage({ sessions, scheme }: Operator): Route[] {
  /** The link by which the application learns that the customer has signed on. */
  const applicationLink = `${scheme}://login`

  return [
    route('GET', '/sso/page', (call) => {
      expectQuery(call, { service: 'wnx' })
      const account = sessions.accountOf(call)
      // With `redirect=false` even a customer who is signed on gets the form, and so can change to
      // another account.
      const stay = call.address.searchParams.get('redirect') === 'false'
      return account && !stay ? signedOn(account, applicationLink) : form(call)
    }),

    route('POST', '/sso/page', (call) => {
      expectQuery(call, { service: 'wnx' })
      // Both forms of the page post here. A card's button sends `user` with the account's id, the
      // other form sends `email` and `password`; the presence of `user` decides which way is
      // taken.
      const given = new URLSearchParams(call.body.toString())
      const account = given.has('user') ? byCard(given.get('user')) : byPassword(given)
      if (!account)
        return form(call, 'L’adresse e-mail ou le mot de passe est incorrect.', given.get('email') ?? '')

      // The cookies last as long as the session on the server, 15,552,000 seconds. Browsers accept
      // `SameSite=None` only together with `Secure`.
      const terms = (path: string) => `Max-Age=${sessionLife}; Path=${path}; Secure; HttpOnly; SameSite=None`
      const page = signedOn(account, applicationLink)
      // The session begins only here, after the account is known, so a failed attempt leaves no
      // record. The address is percent-encoded for the cookie, and `rememberedMail` decodes it.
      const cookies = [
        `${sessionCookie}=${sessions.begin(account)}; ${terms('/')}`,
        `${mailCookie}=${encodeURIComponent(account.email)}; ${terms('/sso/page')}`,
      ]
      // The page's own headers are spread first, so that adding the cookies does not drop them.
      return { ...page, headers: { ...page.headers, 'Set-Cookie': cookies } }
    }),
  ]
}

/**
 * The cards offer existing ids only, so an unknown one is a faulty request and not a customer's
 * mistake: it throws instead of showing the form again.
 */
function byCard(id: string | null): Account {
  const account = accounts.find((each) => each.id === id)
  if (!account) throw badRequest(`There is no user ${id}`)
  return account
}

/**
 * The address is trimmed and put in lower case, which finds a match because the listed addresses
 * are all in lower case. The password must match exactly.
 */
function byPassword(given: URLSearchParams): Account | undefined {
  const email = given.get('email')?.trim().toLowerCase()
  return given.get('password') === password ? accounts.find((each) => each.email === email) : undefined
}

/**
 * The script opens the application at once; the link does the same by hand if the script does not
 * run.
 */
function signedOn({ displayName }: Account, applicationLink: string): Answer {
  return page(markup`
    <div class="done">
      <h1>Bonjour ${displayName}</h1>
      <p>Ciravel s’ouvre avec votre compte.<br /><a href="${applicationLink}">Continuer vers Ciravel</a></p>
    </div>
    <script>location.href = '${applicationLink}'</script>`)
}

/**
 * The remembered address fills the field only when no `email` is passed. After a failed attempt
 * the caller passes what was typed, even if that is empty, and the cookie is not read. The forms
 * name no action, so they post to the page's own address, with the query that the POST route
 * expects.
 */
function form(call: Call, error = '', email = rememberedMail(call)): Answer {
  return page(markup`
    <h1>Identifiez-vous</h1>
    <p>Choisissez votre compte pour retrouver vos vidéos.</p>
    <form method="post" class="cards">${accounts.map(card)}</form>
    ${error ? markup`<p class="error" role="alert">${error}</p>` : ''}
    <form method="post" class="fields">
      <label>Adresse e-mail<input name="email" type="email" autocomplete="username" required value="${email}" /></label>
      <label>Mot de passe<input name="password" type="password" autocomplete="current-password" required /></label>
      <button class="submit">S’identifier</button>
    </form>
    <p class="hint">Service local de développement&nbsp;: le mot de passe de tous les comptes est «&nbsp;${password}&nbsp;».</p>`)
}

function rememberedMail(call: Call): string {
  try {
    // A broken percent sequence in the cookie makes `decodeURIComponent` throw; the form then
    // opens with an empty field instead of failing.
    return decodeURIComponent(call.cookies.get(mailCookie) ?? '')
  } catch {
    return ''
  }
}

/**
 * The hue moves on by 67 degrees from card to card, so that neighbours differ: 175, 242, 309, then
 * 376, which wraps to 16.
 */
function card({ id, displayName, about }: Account, index: number): Markup {
  // Each word shrinks to its first letter and the first two are kept: "Les Archives du Grenier"
  // gives "LAdG", then "LA".
  const initials = displayName.replace(/(\p{L})[^\s]*\s*/gu, '$1').slice(0, 2)
  return markup`
    <button class="card" name="user" value="${id}">
      <i style="background: hsl(${(index * 67 + 175) % 360} 45% 42%)">${initials}</i>
      <span><b>${displayName}</b><small>${about}</small></span>
    </button>`
}

function page(content: Markup): Answer {
  return html(
    markup`<!doctype html>
<html lang="fr">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>Identification</title>
    <link rel="icon" href="data:," />
    <style>${new Markup(styles)}</style>
  </head>
  <body>
    <header>
      <svg viewBox="0 0 30 30" aria-hidden="true">
        <circle cx="14" cy="14" r="10" fill="none" stroke="#0b6e6e" stroke-width="5" />
        <path d="m18 18 8 8" stroke="#f2704e" stroke-width="5" stroke-linecap="round" />
      </svg>
      Quorix
    </header>
    ${content}
  </body>
</html>`.text,
  )
}
