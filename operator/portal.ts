/** The operator's shop on the web, where the application sends those who want more to watch. */
import { categories } from './catalogue/categories'
import type { Work } from './catalogue/works'
import { articleId, packId, seriesId } from './catalogue/works'
import { html } from './http/answer'
import { markup, Markup } from './http/markup'
import type { Route } from './http/router'
import { route } from './http/router'
import styles from './portal.css?raw'

/**
 * The id also names the cover file, so it must come from the id function for this kind of work.
 * The first four characters of the date are shown as the year: "2019-05-02" gives "2019".
 */
function poster(id: string, { title, genres, date, synopsis }: Work): Markup {
  return markup`
    <article>
      <img src="/images/covers/${id}.svg" alt="" loading="lazy" />
      <h3>${title}</h3>
      <small>${genres.join(', ')} · ${date.slice(0, 4)}</small>
      <p>${synopsis}</p>
    </article>`
}

/**
 * The page is put together once, when the routes are made, and the handler sends that same text at
 * each request. Categories changed afterwards do not show until this is called again.
 */
export function portal(): Route[] {
  const shelves = categories.map(
    ({ title, films, packs, series }) => markup`
    <h2>${title}</h2>
    <section>
      ${packs.map((pack) => poster(packId(pack), pack))}
      ${series.map((each) => poster(seriesId(each), each))}
      ${films.map((film) => poster(articleId(film), film))}
    </section>`,
  )
  // The stylesheet is a plain string, so it is wrapped in `Markup` to go in as markup.
  const page = markup`<!doctype html>
<html lang="fr">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>Vidéo à la demande</title>
    <link rel="icon" href="data:," />
    <style>${new Markup(styles)}</style>
  </head>
  <body>
    <h1>Vidéo à la demande</h1>
    <p>Louez ou achetez ce soir, emportez-le demain avec Ciravel.</p>
    ${shelves}
  </body>
</html>`
  return [route('GET', '/portal/?', () => html(page.text))]
}
