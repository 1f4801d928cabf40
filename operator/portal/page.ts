/*
 * Wraps a title and a piece of markup in the frame of a full HTML page, with styles, header and
 * footer, and answers with it. Callers hand over only what stands between the heading and the
 * footer.
 */
import type { Answer } from '../http/answer'
import { html } from '../http/answer'
import { markup, Markup } from '../http/markup'
import { typeset } from '../typography'
import styles from './portal.css?raw'

/** What all pages of the portal share. */
export function page(title: string, content: Markup): Answer {
  // Only the content goes through `typeset`, which works on its text; the result is wrapped in
  // `Markup` again to be inserted as markup.
  return html(
    markup`<!doctype html>
<html lang="fr">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>${title}</title>
    <link rel="icon" href="data:," />
    <style>${new Markup(styles)}</style>
  </head>
  <body>
    <header><a href="/portal/">Vidéo à la demande</a></header>
    <h1>${title}</h1>
    ${new Markup(typeset(content.text))}
    <footer>
      <a href="/assistance/">Assistance et contact</a>
      <a href="/portal/donnees-personnelles">Données personnelles</a>
      <span>Portail local de développement&nbsp;: rien ne s’y vend.</span>
    </footer>
  </body>
</html>`.text,
  )
}
