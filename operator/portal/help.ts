/** The help pages that the application's texts lead to. */
import { password } from '../accounts/accounts'
import type { Markup } from '../http/markup'
import { markup } from '../http/markup'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { page } from './page'

/**
 * Each key is both the address pattern of a route and the target of links, here, in the footer of
 * `page` and in the application, so a renamed key needs its links changed too. The shop also has
 * routes under `/portal/`, and a new key must keep clear of `/portal/serie/`. The password is
 * filled in from the accounts, so the help text follows when it changes there.
 */
const pages: Readonly<Record<string, readonly [title: string, text: Markup]>> = {
  '/assistance/?': [
    'Assistance',
    markup`
      <ul>
        <li><a href="/assistance/copie-numerique">La copie numérique</a></li>
        <li><a href="/assistance/ancien-lecteur">Vos vidéos de l’ancien Lecteur VOD</a></li>
        <li><a href="/portal/mot-de-passe-oublie">Mot de passe oublié</a></li>
      </ul>
      <h2>Où télécharger ?</h2>
      <p>Les téléchargements sont possibles depuis les pays de l’Union européenne. Une vidéo déjà téléchargée se regarde partout.</p>
      <h2>Nous contacter</h2>
      <p>Ce service de développement n’a pas de conseillers. Sa <a href="/control/">page de commande</a> change l’état des comptes et lève les pannes.</p>`,
  ],
  '/assistance/copie-numerique': [
    'La copie numérique',
    markup`
      <p>La copie numérique d’une vidéo achetée se garde pour toujours sur votre ordinateur et se regarde sans limite de temps, même si vous quittez le service.</p>
      <p>Elle se télécharge une seule fois, sur un seul ordinateur. Une vidéo louée n’en a pas.</p>`,
  ],
  '/assistance/ancien-lecteur': [
    'Vos vidéos de l’ancien Lecteur VOD',
    markup`
      <p>Les vidéos de l’ancien Lecteur VOD ne s’ouvrent pas dans Ciravel. Vos achats vous attendent dans « Mes vidéos » : téléchargez-les de nouveau.</p>
      <p>Supprimez ensuite les vidéos dans l’ancien lecteur avant de le désinstaller, pour libérer leur place sur le disque.</p>`,
  ],
  '/portal/mot-de-passe-oublie': [
    'Mot de passe oublié',
    markup`<p>Tous les comptes de ce service de développement ont le même mot de passe : « ${password} ».</p>`,
  ],
  '/portal/donnees-personnelles': [
    'Données personnelles',
    markup`
      <p>Ciravel ne mesure son audience qu’avec votre accord, que vous pouvez retirer à tout moment dans les préférences.</p>
      <p>Ici, les mesures restent sur cet ordinateur : le <a href="/control/">journal</a> du service de développement les montre.</p>`,
  ],
}

/**
 * Makes one route from each entry, so a further help page needs nothing but an entry in `pages`.
 * The handler keeps its title and text from the destructured entry and has `page` build the answer
 * at each request. The `text` class goes around the content here because `page` is shared with the
 * shop, whose pages have another layout.
 */
export function help(): Route[] {
  return Object.entries(pages).map(([address, [title, text]]) =>
    route('GET', address, () => page(title, markup`<div class="text">${text}</div>`)),
  )
}
