/*
 * Builds the French texts that the user sees and exports them as one constant object, looked up by
 * key. The portal's addresses and names come from another module and are put into links when this
 * module loads, while the placeholders between # signs stay in the strings until a caller fills
 * them. Removal questions are assembled from shared fragments, so their wording and line breaks
 * have to fit together in each combination. The unread texts are spread in last, so a key present
 * in both places takes its value from there.
 */
import {
  ASSISTANCE,
  ASSISTANCE_DIGITAL_COPY,
  ASSISTANCE_FORMER_PLAYER,
  ASSISTANCE_NAME,
  PERSONAL_DATA,
  VOD_PORTAL,
  VOD_PORTAL_NAME,
} from './operator-pages'
import { unreadTexts } from './unread-texts'

/**
 * Opening question of the three removal texts for a single video: the ordinary one, the offline
 * one and the FREEZED one. #VIDEO# passes unchanged through the template strings below, so whoever
 * shows any of the three must fill it; renaming it here changes all three at once. The two breaks
 * at the end separate it from the next fragment, which begins with none of its own. The quotation
 * mark entities turn into « and » only when the text is parsed as markup; shown as plain text,
 * they would appear literally.
 */
const removeVideo =
  '<span class="talvek">Supprimer la vidéo téléchargée &laquo #VIDEO# &raquo ?</span><br><br>'
/**
 * Counterpart of removeVideo for a collection, used by both REMOVE_PACK texts. The placeholder is
 * #TITLE# here, not #VIDEO#, so code that fills removal texts has to choose the name by the kind
 * of content; a replacement for the wrong name finds nothing and leaves the marker visible to the
 * user. As above, the closing breaks belong to this fragment, and the one that follows relies on
 * them.
 */
const removePack =
  '<span class="talvek">Supprimer toutes les vidéos téléchargées de la collection &laquo #TITLE# &raquo ?</span><br><br>'
/**
 * Used by both REMOVE_SERIE texts, although the sentence asks about the downloaded episodes of one
 * season. The value for #TITLE# therefore has to read well after "de la saison": filling in
 * "Saison 2" would give "de la saison « Saison 2 »". It shares the placeholder name with
 * removePack, so the same filling code can serve both.
 */
const removeSeason =
  '<span class="talvek">Supprimer tous les épisodes téléchargés de la saison &laquo #TITLE# &raquo ?</span><br><br>'
/**
 * Follows the question when the video can be fetched again, which the sentence limits to its
 * period of validity. It ends without a break because it closes REMOVE_VIDEO_POPIN_HTML; the
 * offline text goes on after it and so adds its own two breaks before the second warning. Adding
 * breaks here would leave a gap at the foot of the first text and double the one in the second.
 * The pronoun "la" and "sa" agree with a single video, so it does not fit the collection or season
 * questions.
 */
const videoComesBack =
  '<span class="popin-subtitle">Vous pourrez la télécharger à nouveau durant toute sa période de validité.</span>'
/**
 * Plural form of videoComesBack, shared by the collection and the season. "Les" and "leur" agree
 * with both "les vidéos" and "tous les épisodes", so one sentence serves the two questions. It is
 * the last part of both texts, hence no break at the end. A change of wording has to be made in
 * the singular fragment too, or the dialogs for one video and for several will say different
 * things.
 */
const videosComeBack =
  '<span class="popin-subtitle">Vous pourrez les télécharger à nouveau durant toute leur période de validité.</span>'
/**
 * Takes the place of videoComesBack in the FREEZED text, for someone who is no longer a customer:
 * the removed video cannot be downloaded again. The two exclude each other, since one promises
 * what the other denies, so no text may contain both. Unlike the reassuring sentence it ends with
 * two breaks, because goOn always follows it. The full order is question, blank line, warning,
 * blank line, confirmation. The apostrophe is escaped because the string is in single quotes,
 * which leaves the double quotes of the class attribute as they are.
 */
const videoIsLost =
  '<span class="popin-subtitle">Attention, n\'étant plus client Talvek, il ne vous sera plus possible de la télécharger de nouveau.</span><br><br>'
/**
 * Plural form of videoIsLost, used by the FREEZED texts of the collection and of the season. It
 * keeps the same two breaks at the end, for goOn comes next there as well. The loss it announces
 * covers every downloaded item of the collection or season, so it must stay in step with the
 * questions in removePack and removeSeason, which both speak of all of them.
 */
const videosAreLost =
  '<span class="popin-subtitle">Attention, n\'étant plus client Talvek, il ne vous sera plus possible de les télécharger de nouveau.</span><br><br>'
/**
 * Closes the three FREEZED texts and appears in no other removal text, as only there is the loss
 * final. Those dialogs thus hold two questions, the removal itself and this one; both have to be
 * answerable by the same button, so a rewording must keep "yes" meaning that the removal goes
 * ahead. It names no content and has no placeholder, which lets one sentence serve a video, a
 * collection and a season alike. It comes last and needs no break after it.
 */
const goOn = '<span class="popin-subtitle"><b>Voulez-vous vraiment continuer ?</b></span>'
/**
 * One text under two keys, DOWNLOAD_ERROR_MAX_TERMINAL_EXCEDEED and
 * DOWNLOAD_ERROR_TERMINAL_UNREGISTRATION, so both failures read the same to the user. An edit here
 * changes both; to word them differently, give one of the keys a string of its own. The address is
 * inserted when the module loads and nothing is left for a caller to fill. It lands inside a
 * double-quoted href, so it must not contain a double quote. The text holds a break and a link and
 * therefore has to be shown as markup.
 */
const tooManyTerminals = `Vous avez atteint le nombre maximal d’équipements enregistrés. Vous ne pourrez pas télécharger de vidéos sur cet ordinateur.<br>Veuillez contacter le service client ou via le lien contact sur le portail <a href="${VOD_PORTAL}"> Vidéo à la Demande </a>`

/**
 * The agreed texts of menus, dialogs, screens and notices; `own-texts.ts` has the others. `#NAME#` is filled by the
 * caller; `S` is the plural's "s", empty up to one. "&" before a menu's title marks its access key. Texts with tags are
 * shown as markup: titles and names that go into them are escaped first.
 */
export const lang = {
  // Application
  APP_TITLE: 'Ciravel',
  VOD_LINK: VOD_PORTAL,

  // Header of the library screens
  HEADER_TOOLTIP_DISCONNECT: 'Se déconnecter',
  HEADER_TOOLTIP_CONNECT: 'Se connecter',
  HEADER_TOOLTIP_CHANGE_ACCOUNT: 'Changer de compte',
  HEADER_DOWNLOAD_INDICATOR: '#VIDEOS# téléchargement#S#',
  HEADER_NAV_VIDEOS: 'Mes vidéos',
  HEADER_NAV_DOWNLOADS: 'Mes téléchargements',
  HEADER_SEARCH_PLACEHOLDER: 'Rechercher dans Ciravel',

  // Application menu
  QUIT: 'Quitter Ciravel',
  HIDE: 'Masquer Ciravel',
  HIDE_OTHERS: 'Masquer les autres',
  ABOUT: 'A propos de Ciravel',
  PLAYER_MENU: '&Lecteur',
  MY_ACCOUNT_MENU: '&Mon compte',
  MENU_CONNECT: 'Se connecter',
  MENU_DISCONNECT: 'Se déconnecter',
  MENU_CHANGE_ACCOUNT: 'Changer de compte',
  MENU_BACKUP_DIGITAL_COPY: 'Sauvegarder mes copies numériques',
  REFRESH_MENU: 'Actualiser le contenu',
  COMMAND_MENU: '&Commande',
  VIEW_MENU: '&Présentation',
  MENU_SORT_BY: 'Trier par',
  MENU_SORT_BY_DEFAULT: 'Par défaut',
  MENU_SORT_BY_DOWNLOAD_DATE: 'Date de téléchargement',
  MENU_SORT_BY_EXPIRATION_DATE: "Date d'expiration",
  MENU_SORT_BY_CREATION_DATE: "Date d'achat/location",
  MENU_SORT_BY_ALPHA: 'Ordre alphabétique',
  MENU_FILTER_BY: 'Filtrer par',
  MENU_FILTER_BY_ALL: 'Tous',
  MENU_FILTER_BY_SELL: 'Achat',
  MENU_FILTER_BY_RENT: 'Location',
  MENU_FILTER_BY_DIGITAL_COPY: 'Copie numérique',
  MENU_PLAYER_QUIT: 'Arrêter la lecture',
  MENU_TOGGLE_FULLSCREEN: 'Activer/Désactiver le plein écran',
  MENU_FULLSCREEN_ENTER: 'Activer le plein écran',
  MENU_FULLSCREEN_QUIT: 'Quitter le plein écran',
  MENU_GO_TO_START: 'Aller au début',
  MENU_PLAY_PAUSE: 'Lecture / Pause',
  MENU_VOLUME_DECREASE: 'Diminuer le volume',
  MENU_VOLUME_INCREASE: 'Augmenter le volume',
  MENU_VOLUME_MUTE: 'Désactiver le son',
  MENU_VOLUME_UNMUTE: 'Activer le son',
  HELP: 'Aide',
  UPDATE: 'Mise à jour',
  TALVEK_HELP: 'Assistance Talvek',
  TALVEK_HELP_LINK: ASSISTANCE,
  RELEASE_NOTES_MENU: 'Notes de version',
  CGV: 'Conditions TV',
  /** The terms page's file, shipped with the application. */
  CGV_HTML: 'cgv_fr.html',

  // Preferences
  MENU_PREFS: 'Préférences',
  PREFS_STORAGE: 'Stockage',
  PREFS_AUDIO_VIDEO: 'Audio et Vidéo',
  PREFS_DISPLAY: 'Affichage',
  PREFS_PLAY: 'Reprise de lecture',
  PREFS_CONFIDENTIALITY: 'Confidentialité',
  PREFS_STORAGE_TITLE: 'Emplacement de stockage',
  PREFS_STORAGE_DEFAULT_FOLDER: "Dossier d'enregistrement par défaut",
  PREFS_STORAGE_DEFAULT_FOLDER_BROWSE: 'Parcourir',
  PREFS_STORAGE_DEFAULT_FOLDER_NOT_FOUND:
    "Le dossier d'enregistrement par défaut des vidéos n'a pas été trouvé sur votre ordinateur.<br><br>Merci de choisir un autre répertoire pour stocker vos vidéos.",
  PREFS_STORAGE_NO_WRITE_PERMISSIONS:
    "Vous n'avez pas les droits d'écriture sur le répertoire choisi.<br><br>Merci de choisir un autre répertoire pour stocker vos vidéos.",
  PREFS_STORAGE_STORAGE_SPACE: 'Espace de stockage',
  PREFS_STORAGE_USED: '#SIZE# utilisé(s) par tous les utilisateurs',
  PREFS_STORAGE_CALCULATION: 'Calcul en cours...',
  PREFS_AUDIO_VIDEO_TITLE: 'Préférences audio et vidéo par défaut',
  PREFS_AUDIO_SWITCH_LABEL: 'Version originale si disponible',
  PREFS_SUBTITLE_SWITCH_LABEL: 'Sous-titres en français si disponible',
  PREFS_DISPLAY_TITLE: "Préférences d'affichage de l'application par défaut",
  PREFS_DISPLAY_ALWAYS_ON_TOP: 'Toujours garder au premier plan',
  PREFS_PLAYBACK_TITLE: 'Préférences de reprise de lecture',
  PREFS_PLAYBACK_RESUMING_LASTPOSITION: 'De la dernière position de lecture',
  PREFS_PLAYBACK_RESUMING_BEGIN: 'Du début',
  PREFS_PLAYBACK_RESUMING_ALWAYS_ASK: 'Toujours demander',
  PREFS_CONFIDENTIALITY_TITLE: "Mesure d'audience",
  PREFS_CONFIDENTIALITY_WORDING: `
    <span class="bold">L’analyse des usages permet de comprendre comment Ciravel est utilisé (audience, analyse des dysfonctionnements…) afin d’améliorer notre service et notre interface.</span><br><br>
    Talvek utilise à cette fin des cookies et mécanismes assimilés. Les données collectées pour ces besoins sont agrégées ou rendues anonymes.
    Pour en savoir plus, Talvek vous recommande de consulter sa politique de protection des données sur <a href="${PERSONAL_DATA}">${VOD_PORTAL_NAME}</a>`,
  PREFS_CONFIDENTIALITY_SWITCH_LABEL: "Activer la mesure d'audience",
  PREFS_CONFIDENTIALITY_REMINDER:
    'Vous pouvez à tout moment modifier votre choix depuis la rubrique «\u00a0Préférences\u00a0», puis «\u00a0Confidentialité ».',
  PREFS_CONFIDENTIALITY_VALIDATION_WORDING: 'Votre choix a été pris en compte',

  // About dialog
  VERSION: 'Version: #VERSION#',
  PLATFORM: 'Configuration: #PLATFORM#',
  SHELL: 'Shell Version: #VERSION#',
  WEB_ENGINE: 'Chromium Version: #VERSION#',
  WIDEVINE: 'Widevine Version: #VERSION#',
  CADMO: 'API Version: #VERSION#',
  ZELPLAYERUI: 'zelPlayerUI Version: #VERSION#',
  'MORE-INFOS': "Plus d'infos",

  // Buttons, units and other parts of dialogs
  CANCEL: 'Annuler',
  OK: 'OK',
  YES: 'Oui',
  NO: 'Non',
  BACK: 'Retour',
  VALIDATE: 'Valider',
  IGNORE: 'Ignorer',
  KYLOBYTES: '#VALUE# Ko',
  MEGABYTES: '#VALUE# Mo',
  GIGABYTES: '#VALUE# Go',
  DO_NOT_DISPLAY: 'Ne plus afficher ce message',
  PRINT: 'Imprimer',
  CLOSE_LABEL: 'Fermer',
  RETRY: 'Relancer',
  RESUME: 'Reprendre',
  WARNING: 'Avertissement',

  // Welcome, maintenance and connection
  WELCOME: 'Bienvenue sur Ciravel.',
  AUTHENTICATE_DESCRIPTION_MSG:
    'Regardez la vidéo que vous avez achetée ou louée, ou téléchargez la copie numérique.',
  AUTHENTICATE: "S'identifier",
  MAINTENANCE_MODE_MESSAGE:
    "<h1>Nous revenons bientôt</h1><p>Nous sommes désolés, le service VOD est en cours de maintenance. Vous serez notifié dès que le service sera à nouveau disponible.</p><p>Vous pouvez toujours regarder vos vidéos enregistrées en mode déconnecté dans « Mes téléchargements » depuis l'application Ciravel.</p>",
  MAINTENANCE_MODE_BUTTON: 'Accéder à mes téléchargements',
  MAINTENANCE_EXIT_MESSAGE:
    '<h1>La maintenance est terminée</h1><p>Vous pouvez de nouveau accéder au service VOD en mode connecté.</p>',
  MAINTENANCE_EXIT_BUTTON: "Accéder à l'accueil",
  OFFLINE: 'Hors connexion',
  OFFLINE_MODE: 'Mode hors connexion',
  OFFLINE_MODE_DESCRIPTION:
    'En mode hors connexion, regardez vos programmes téléchargés depuis « mes téléchargements »',

  // Sign-in form
  AUTHENTICATION_ERROR_BLOCKED_ACCOUNT: 'Votre compte est bloqué. Merci de réessayer plus tard.',

  // Updates, release notes and terms
  'UPDATE-AVAILABLE': "Une mise à jour de Ciravel est disponible. Voulez-vous l'installer ?",
  'UPDATE-NOT-AVAILABLE': 'Votre version est à jour',
  'UPDATE-ERROR': "Une erreur s'est produite, merci de réessayer plus tard ...",
  'UPDATE-DOWNLOADED':
    "La mise à jour a été téléchargée. Voulez-vous redémarrer Ciravel maintenant pour l'installer ?",
  UPDATE_DOWNLOADED_NOTIFICATION: 'Mise à jour disponible',
  UPDATE_DOWNLOADING: 'Téléchargement de la mise à jour',
  APPLICATION_UPDATED: 'Ciravel a été mis à jour',
  APPLICATION_UPDATED_SUBTITLE: 'Cliquer pour en savoir plus',
  RELEASE_NOTES_TITLE: 'Notes de version',

  // Library: lists, cards and their menus
  DIGITAL_COPY_HELP_LINK: ASSISTANCE_DIGITAL_COPY,
  DOWNLOAD_LIST_TITLE: 'Mes téléchargements',
  COVER_PERMANENT_SUBTITLE: 'Visionnage à volonté',
  COVER_RENT_SUBTITLE: 'Disponible encore #REMAINING#',
  COVER_SUBTITLE_NB_VIDEO_VALUE: '#NB# vidéo#S# disponible#S#',
  COVER_SUBTITLE_NB_VIDEO_DOWNLOADED: '#NB#/#TOTAL# vidéo#S# téléchargée#S#',
  COVER_SUBTITLE_NB_EPISODE_VALUE: '#NB# épisode#S# disponible#S#',
  COVER_SUBTITLE_NB_EPISODE_DOWNLOADED: '#NB#/#TOTAL# épisode#S# téléchargé#S#',
  COVER_REMOVE_BUTTON: 'Supprimer',
  CONTENT_CARD_MENU_VIDEO_DOWNLOAD: 'Télécharger',
  CONTENT_CARD_MENU_VIDEO_REMOVE: 'Supprimer #CONTENT# téléchargé',
  CONTENT_CARD_MENU_VIDEO_CANCEL: 'Annuler le téléchargement',
  CONTENT_CARD_MENU_VIDEO_PAUSE: 'Mettre en pause le téléchargement',
  CONTENT_CARD_MENU_VIDEO_RESUME: 'Reprendre le téléchargement',
  CONTENT_CARD_MENU_VIDEO_RESTART: 'Relancer le téléchargement',
  CONTENT_CARD_MENU_VIDEO_REPLACE_QUALITY: 'Remplacer la qualité vidéo #CONTENT# téléchargé',
  CONTENT_CARD_MENU_PACK_DOWNLOAD: 'Télécharger tous les films',
  CONTENT_CARD_MENU_PACK_REMOVE: 'Supprimer tous les films téléchargés',
  CONTENT_CARD_MENU_PACK_REPLACE_QUALITY: 'Remplacer la qualité vidéo des films téléchargés',
  CONTENT_CARD_MENU_PACK_DISPLAY: 'Voir les films disponibles',
  CONTENT_CARD_MENU_SERIE_DOWNLOAD: 'Télécharger tous les épisodes disponibles',
  CONTENT_CARD_MENU_SERIE_REMOVE: 'Supprimer tous les épisodes téléchargés',
  CONTENT_CARD_MENU_SERIE_REPLACE_QUALITY: 'Remplacer la qualité vidéo des épisodes téléchargés',
  CONTENT_CARD_MENU_SERIE_DISPLAY: 'Voir les épisodes disponibles',
  CATEGORY_DISPLAY_ALL: 'Tout afficher',
  /** The identifier of the category of contents that have none; stored records carry it. */
  DEFAULT_CATEGORY_ID: 'DEFAULT_CATEGORY_ID',
  DEFAULT_CATEGORY_ID_TITLE: 'Non classées',
  DIGITAL_COPY: '<b>Copie numérique</b> incluse',
  EXPIRED_RIGHTS: 'Droits expirés',
  REMAINING_MINUTE_SMALL: 'm',
  REMAINING_HOUR_SMALL: 'h',
  REMAINING_DAY_SMALL: 'j',
  CSA_10_TOOLTIP_LABEL: 'interdit aux moins de 10 ans',
  CSA_12_TOOLTIP_LABEL: 'interdit aux moins de 12 ans',
  CSA_16_TOOLTIP_LABEL: 'interdit aux moins de 16 ans',
  CSA_18_TOOLTIP_LABEL: 'interdit aux moins de 18 ans',
  ICON_DOWNLOADED_TOOLTIP: 'Téléchargé',
  ICON_DIGITAL_COPY_TOOLTIP: 'Copie numérique',
  A11Y_PLAY_VIDEO: 'Lire #VIDEO#',
  A11Y_MORE_ACTIONS: "Plus d'actions",
  A11Y_VIDEO_DOWNLOAD: 'Télécharger #VIDEO#',
  A11Y_VIDEO_PAUSE: 'Mettre en pause le téléchargement #VIDEO#',
  A11Y_VIDEO_RESUME: 'Reprendre le téléchargement #VIDEO#',
  A11Y_VIDEO_RESTART: 'Relancer le téléchargement #VIDEO#',
  A11Y_OPEN_SERIE: 'Ouvrir la série #SERIE#',

  // Seasons and episodes
  SEASON_INFO_NUMBER: 'Saison #NUMBER#',
  SEASON_BUY_MESSAGE: 'Acheter la saison #NUMBER#',
  SEASON_DIRECTORED_BY: 'Réalisé par :',
  SEASON_WITH: 'Avec :',
  SEASON_NO_EPISODES:
    "<p>Vous n'avez acheté aucun épisode de la saison #SEASON_NUMBER#.</p><p>Rendez-vous sur le portail VOD pour continuer à profiter de votre série.</p>",
  EPISODE_DURATION_TITLE: 'Durée',
  EPISODE_NOT_PURCHASED_TOOLTIP:
    "Vous n'avez pas acheté cet épisode. Cliquer ici pour ouvrir votre navigateur sur le portail Talvek.",
  /** Paths on the operator's portal, appended to its address. */
  EPISODE_LINK: 'serie/#SEASON_ID#/titre/episode/#EPISODE_ID#/episode',
  SEASON_LINK: 'serie/#SEASON_ID#',

  // Removal of downloads
  REMOVE_POPIN_TITLE: 'Confirmation de suppression',
  REMOVE_VIDEO_POPIN_HTML: `${removeVideo}${videoComesBack}`,
  REMOVE_VIDEO_POPIN_HTML_OFFLINE: `${removeVideo}${videoComesBack}<br><br><span class="popin-subtitle"><b>Attention</b>, vous êtes hors-ligne. Tant que vous ne serez pas revenu en ligne, vous ne pourrez peut-être pas lire cette vidéo sur d'autres supports.</span>`,
  REMOVE_VIDEO_POPIN_HTML_FREEZED: `${removeVideo}${videoIsLost}${goOn}`,
  REMOVE_PACK_POPIN_HTML: `${removePack}${videosComeBack}`,
  REMOVE_PACK_POPIN_HTML_FREEZED: `${removePack}${videosAreLost}${goOn}`,
  REMOVE_SERIE_POPIN_HTML: `${removeSeason}${videosComeBack}`,
  REMOVE_SERIE_POPIN_HTML_FREEZED: `${removeSeason}${videosAreLost}${goOn}`,

  // Downloads
  DOWNLOAD_FINISHED_NOTIFICATION: "Votre vidéo vient d'être téléchargée.",
  DOWNLOAD_ERROR:
    'Le téléchargement de la vidéo #VIDEO# a échoué.<br><br>Vous pouvez essayer de relancer le téléchargement.<br>Si le problème persiste, merci de supprimer la vidéo puis de réessayer.',
  DOWNLOAD_ERROR_RESUME:
    'Le téléchargement de la vidéo #VIDEO# a échoué.<br><br>Vous pouvez essayer de reprendre le téléchargement.<br>Si le problème persiste, merci de supprimer la vidéo puis de relancer le téléchargement.',
  DOWNLOAD_ERROR_DIGITAL_COPY_ALREADY_DOWNLOADED:
    'La copie numérique de la vidéo #VIDEO# a déjà été téléchargée sur un autre ordinateur.<br>Vous ne pouvez pas la télécharger sur cet ordinateur.',
  DOWNLOAD_ERROR_MAX_TERMINAL_EXCEDEED: tooManyTerminals,
  DOWNLOAD_ERROR_TERMINAL_UNREGISTRATION: tooManyTerminals,
  DOWNLOAD_ERROR_VIEW_MAX_REACHED_SELL:
    'Cette vidéo est actuellement téléchargée sur vos autres équipements et le maximum autorisé est atteint.<br>Veuillez d’abord supprimer un des téléchargements pour en lancer un nouveau.<br>',
  DOWNLOAD_ERROR_VIEW_MAX_REACHED_RENT:
    'Cette vidéo est actuellement visionnée ou téléchargée sur un autre de vos équipements.<br>Pour continuer la lecture, veuillez d’abord arrêter le visionnage ou supprimer le téléchargement.<br>',
  DOWNLOAD_ERROR_VIDEO_NOT_AVAILABLE:
    "Cette vidéo n'est pas disponible pour le moment.<br>Veuillez réessayer plus tard.",
  DOWNLOAD_ERROR_NO_PERMANENT_DOWNLOAD_FOR_RENT:
    'Les copies numériques ne sont disponibles que pour les achats',
  DOWNLOAD_ERROR_NO_SPACE_LEFT:
    'Le téléchargement a échoué car vous avez atteint la capacité maximale de votre périphérique de stockage.<br>Faites de la place en supprimant des fichiers vidéos et relancez le téléchargement.',
  DOWNLOAD_ERROR_FAILED_TO_GET_DIGITAL_COPY:
    'Le téléchargement de la copie numérique a échoué.<br>Veuillez réessayer plus tard.',
  DOWNLOAD_REMOVE_RETRY: 'Supprimer et relancer',
  RENEW_LICENCE_OFFLINE_ALERT:
    'Pour renouveler les droits de certaines vidéos téléchargées, merci de vous connecter à Internet et de passer en mode Connecté.',
  NOT_ENOUGH_SPACE_ALERT:
    "Attention, vous risquez de ne pas avoir suffisamment d’espace disque pour télécharger la vidéo.<br>Vous pouvez supprimer d'anciennes vidéos pour libérer de l'espace.",
  NEW_VIDEO_PROVISIONED_WARNING:
    'Une nouvelle version de la vidéo #VIDEO# est disponible.<br>Pour que vous puissiez continuer à la visionner, elle doit être mise à jour et sera re-téléchargée automatiquement.',
  TURN_DIGITAL_COPY_NEW_VIDEO_PROVISIONED_WARNING:
    'Une nouvelle version de la vidéo #VIDEO# est disponible.<br>Pour obtenir la copie numérique, elle doit être mise à jour et sera re-téléchargée automatiquement.',

  // Digital copy backup
  DIGITAL_COPY_BACKUP_STEP_TITLE: 'Sauvegarder mes copies numériques',
  DIGITAL_COPY_BACKUP_STEP_SUBTITLE: 'Etape #STEP#/#TOTAL_STEP#: #STEP_TITLE#',
  DIGITAL_COPY_BACKUP_BACK: 'Retour',
  DIGITAL_COPY_BACKUP_WELCOME_MESSAGE:
    '<p>La copie numérique c’est la possibilité de sauvegarder définitivement vos contenus VOD achetés depuis « Ciravel » sur votre espace de stockage PC ou Mac.</p><p>Cette copie numérique peut être lue sans limitation de temps. Elle reste disponible même si vous n’êtes plus client Talvek.</p>',
  DIGITAL_COPY_BACKUP_WELCOME_MORE_INFO: 'En savoir plus',
  DIGITAL_COPY_BACKUP_WELCOME_START_BACKUP: 'Commencer la sauvegarde',
  DIGITAL_COPY_BACKUP_DIRECTORY_TITLE: "Choix de l'emplacement de stockage",
  DIGITAL_COPY_BACKUP_DIRECTORY_MESSAGE:
    'Vous pouvez choisir un espace de stockage externe (clé USB ou disque dur externe),  mais la lecture ne pourra s’effectuer que depuis "Ciravel" sur cet ordinateur.',
  DIGITAL_COPY_BACKUP_DIRECTORY_NEXT: 'Choisir vos contenus',
  DIGITAL_COPY_BACKUP_SELECTION_TITLE: 'Sélection des VOD à sauvegarder',
  DIGITAL_COPY_BACKUP_SELECTION_CONTINUE: 'Continuer',
  DIGITAL_COPY_BACKUP_SELECTION_MOVIES: 'Films',
  DIGITAL_COPY_BACKUP_SELECTION_SERIES: 'Séries',
  DIGITAL_COPY_BACKUP_SELECTION_SELECT_ALL: 'Tout sélectionner',
  DIGITAL_COPY_BACKUP_SELECTION_DOWNLOADING: 'Téléchargement en cours (#VOD# fichier#S#) ...',
  DIGITAL_COPY_BACKUP_SELECTION_SELECTED_FILES: 'fichier#S# sélectionné#S#',
  DIGITAL_COPY_BACKUP_SELECTION_SIZE_ESTIMATION:
    'Estimation totale du poids pour la sauvegarde #OF# fichier#S# téléchargé#S#, selon #THE# qualité#S# choisie#S# : #DOWNLOAD_FILES_SIZE# (#AVAILABLE_SIZE# disponible#SIZES# sur votre espace de stockage)',
  DIGITAL_COPY_BACKUP_SELECTION_EMPTY_SELECTION_ERROR: 'Sélectionner au moins une VOD',
  DIGITAL_COPY_BACKUP_SELECTION_SPACE_ERROR: "Vous n'avez pas assez d'espace disponible",
  DIGITAL_COPY_BACKUP_SELECTION_SPACE_ERROR_LINK: 'Choisir un autre espace de stockage',
  DIGITAL_COPY_BACKUP_QUALITY_TITLE: 'Choix de qualité vidéo des téléchargements',
  DIGITAL_COPY_BACKUP_QUALITY_START: 'Lancer le téléchargement',
  DIGITAL_COPY_BACKUP_END_TITLE: 'Récapitulatif de votre sauvegarde',
  DIGITAL_COPY_BACKUP_END_VOD_DOWNLOADED: '#VOD# VOD téléchargée#S#',
  DIGITAL_COPY_BACKUP_END_MESSAGE:
    'Les fichiers sélectionnés ont été téléchargés sur votre espace de stockage. Vous pouvez toujours ajouter d’autres fichiers tant que vous êtes client Talvek.',
  DIGITAL_COPY_BACKUP_END_DOWNLOAD_MORE_BUTTON: 'Télécharger d’autres fichiers',
  DIGITAL_COPY_BACKUP_END_BACK_WELCOME_BUTTON: 'Revenir à l’accueil',

  // Account and catalogue errors
  INTERNAL_ERROR:
    "Une erreur s'est produite. Veuillez réessayer.<br>Si l'erreur persiste, merci de fermer et relancer Ciravel.",
  ERROR_NOT_ELLIGIBLE:
    "<p>Vous n'avez pas souscrit à une offre Talvek Internet avec la TV de Talvek, vous ne pouvez donc pas utiliser toutes les fonctionnalités de Ciravel.</p><br>",
  DIGITAL_COPY_ONLY_MESSAGE:
    '<p>Vous pouvez uniquement visionner les copies numériques déjà téléchargées sur cet ordinateur</p>',
  ERROR_NOT_REGISTERED: "<p>Vous n'êtes pas encore enregistré sur la plateforme du service Ciravel.</p><br>",
  USER_NOT_IN_ALLOWED_COUNTRY: `<p>Le téléchargement de vidéos avec Ciravel est disponible uniquement depuis l’Union Européenne.</p><br><p>Vous pouvez toutefois visualiser les copies numériques et vidéos déjà téléchargées sur ce poste.</p><br><p>La liste des pays ainsi que les restrictions sont disponibles sur <a href="${ASSISTANCE}">${ASSISTANCE_NAME}</a></p>`,
  USER_SUSPENDED:
    '<p>Votre offre TV est suspendue.</p><br><p>Vous ne disposez plus des droits nécessaires pour accéder à ce service.</p><br><p>Vous pouvez toutefois visualiser les copies numériques et vidéos déjà téléchargées sur ce poste.</p><br>',
  ERROR_USER_HAVE_BEEN_DISCONNECTED:
    '<p>Votre session a expiré.</p><p>Merci de vous reconnecter avec vos identifiants.</p>',
  ERROR_GET_ALL_VIDEO:
    '<p>Une erreur est survenue lors de la récupération de vos vidéos depuis la plateforme du service Ciravel.</p><br><p>Vous aurez quand même accès aux copies numériques et vidéos éventuellement téléchargées sur ce poste.</p>',
  NETWORK_ERROR_NO_INTERNET:
    "<p>Vous n'êtes pas connecté à Internet.</p><p>Vérifiez votre connexion puis réessayez.</p>",

  // Empty lists and search
  NO_VIDEO_MESSAGE: `<div>Vous n’avez aucune vidéo.<br>Rendez-vous sur <a href="#LINK#">${VOD_PORTAL_NAME}</a> pour louer ou acheter une vidéo à la demande</div>`,
  NO_VIDEO_MESSAGE_DOWNLOAD:
    '<div>Vous n’avez pas encore téléchargé de vidéos.<br>Cliquez sur l\'onglet <a href="#LINK#">Mes vidéos</a> pour afficher vos vidéos disponibles</div>',
  SEARCH_RESULT_EMPY_MESSAGE: '<div>Aucun contenu ne correspond à votre recherche.</div>',
  SEARCH_RESULT_TITLE: 'Résultats de la recherche',

  // Playback screen
  WARNING_EXPIRATION_RIGHTS_DURING_PLAYBACK:
    'Attention, la durée restante de location de votre film est inférieure à la durée du film.<br>Vous ne pourrez pas visionner le film dans son intégralité.',
  PLAYBACK_RESUMING: 'Reprise de lecture',
  PLAYBACK_RESUMING_MESSAGE:
    'Voulez-vous reprendre la lecture à partir de la dernière position enregistrée ?',
  PLAYER_SEGMENT_DOWNLOAD_ERROR:
    'La lecture de votre vidéo a échoué. Un des fichiers est manquant.<br>Si vous aviez téléchargé la vidéo sur un support externe, merci de le brancher à votre ordinateur.<br>Si le problème persiste, merci de supprimer et télécharger à nouveau la vidéo.',
  PLAYER_DEFAULT_ERROR:
    'La lecture de votre vidéo a échoué. Si le problème persiste, merci de supprimer et télécharger à nouveau la vidéo.',
  PLAYER_VIDEO_NOT_FOUND_TITLE: "Erreur d'accès à la vidéo",
  PLAYER_VIDEO_NOT_FOUND_BODY:
    "Le fichier vidéo est introuvable.<br>Si vous l'avez déplacé, vous pouvez indiquer son nouvel emplacement.<br><br>Que voulez-vous faire ?",
  PLAYER_VIDEO_NOT_FOUND_CHOOSE_FOLDER: 'rechercher son emplacement',
  PLAYER_VIDEO_NOT_FOUND_REMOVE: 'supprimer la vidéo de ma liste',
  PLAYER_VIDEO_NOT_FOUND_DOWNLOAD: 'télécharger à nouveau',
  PLAYER_VIDEO_LICENSE_EXPIRED: 'La licence de la vidéo #VIDEO# a expiré, vous ne pouvez plus la visionner',
  PLAYER_VIDEO_LICENSE_ERROR:
    'La licence de la vidéo #VIDEO# semble être invalide, merci de réessayer.<br><br>Si le problème persiste merci de supprimer puis télécharger à nouveau la vidéo.',
  SEEK_DISABLED: 'Téléchargement en pause',

  // Former player
  V1_DETECTED_MESSAGE:
    'Le lecteur VOD devient Ciravel.<br><br>Des vidéos ont été téléchargées dans votre ancien Lecteur VOD. Pour les visionner, téléchargez les à nouveau dans cette application Ciravel.<br><br>Pour libérer de l’espace disque, supprimez les vidéos téléchargées dans votre ancien lecteur VOD avant de le désinstaller. <a href="#LINK#">En savoir plus.</a>',
  V1_LINK: ASSISTANCE_FORMER_PLAYER,

  // Window that does not answer
  CLOSE_TOOLTIP_LABEL: 'Fermer',
  KEEP_WAITING: 'Continuer',
  UNRESPONSIVE_WINDOW: "L'application ne répond pas",
  UNRESPONSIVE_WINDOW_MESSAGE:
    "Ciravel ne répond pas. Voulez-vous forcer sa fermeture ou continuer d'attendre ?",

  // Links of the application's scheme
  DEEPLINK_NOT_CONNECTED: 'Vous devez vous identifier pour pouvoir utiliser cette fonctionnalité',
  DEEPLINK_OFFLINE_DOWNLOAD: 'Vous devez être en mode connecté pour télécharger une vidéo.',
  DEEPLINK_INVALID_TICKET:
    "Vous n'êtes pas connecté avec le bon utilisateur ou la vidéo demandée n’est plus disponible.",
  DEEPLINK_VIDEO_NOT_DOWNLOADED: 'Vous devez télécharger la vidéo #VIDEO# pour pouvoir la lire',
  DEEPLINK_VIDEO_ALREADY_DOWNLOADED: 'Vous avez déjà téléchargé la vidéo #VIDEO#.',
  DEEPLINK_VIDEO_DOWNLOADING: 'La vidéo #VIDEO# est déjà en cours de téléchargement.',
  DEEPLINK_VIDEO_POPIN_TITLE: 'Téléchargement vidéo',

  // Developer popin
  DEV_MESSAGE_POPIN_TITLE: 'What is Lorem Ipsum?',
  DEV_MESSAGE_POPIN_MESSAGE:
    '<span class="talvek">Lorem Ipsum is simply dummy text of the printing and typesetting industry.</span><br><br><span class="popin-subtitle">It has been the standard dummy text of the trade for centuries.</span>',

  // Quality choice
  QUALITY_CHOICE_TITLE: 'Quelle qualité vidéo souhaitez-vous ?',
  QUALITY_MAX: 'Maximale',
  QUALITY_MAX_DESC: "Haute qualité d'image, demandant le plus d'espace de stockage.",
  QUALITY_MED: 'Intermédiaire',
  QUALITY_MED_DESC: "Téléchargement plus rapide, demandant moins d'espace de stockage.",
  QUALITY_MIN: 'Minimale',
  QUALITY_MIN_DESC: "Téléchargement le plus rapide, demandant le moins d'espace de stockage.",
  QUALITY_CHOICE_FOOTER:
    'Le réglage en qualité minimale contribue à la réduction de votre empreinte carbone.',
  QUALITY_CHOICE_VALIDATE: 'Télécharger #ALLVIDEOS#',
  QUALITY_CHOICE_REPLACE: 'Remplacer le#S# téléchargement#S#',
  QUALITY_CHOICE_SELECT_ALL: 'Choisir la qualité #QUALITY# pour tous les contenus sélectionnés',

  ...unreadTexts,
} as const
