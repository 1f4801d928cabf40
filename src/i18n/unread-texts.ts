import { FORGOTTEN_PASSWORD } from './operator-pages'

/**
 * Texts of the agreed table that no screen shows today. A screen that comes to need one moves it back to `fr.ts`; a
 * text that neither of the two has goes to `own-texts.ts`.
 */
export const unreadTexts = {
  // Application
  VOD_LINK_TOOLTIP: 'Ouvrir le portail Vidéo à la Demande',
  VOD_LINK_LABEL: 'Vidéo à la Demande',
  HELLO: 'Bonjour #PRENOM# #NOM#',

  // Header of the library screens
  HEADER_TOOLTIP_ACTIVE_ACCOUNT: 'Compte actif',
  HEADER_BACKUP_INDICATOR: '#VIDEOS# sauvegarde#S# en cours',

  // Application menu
  MENU_FILTER_BY_SEASON: 'Saison',
  FILTER_INDICATION: 'Filtre actif : #FILTER#',
  REMOVE_FILTER: 'Supprimer le filtre',
  MENU_GO_TO_END: 'Aller à la fin',
  CONNECTION_MENU: 'Connexion',
  MENU_CONNECTED_MODE: 'Mode connecté',
  MENU_OFFLINE_MODE: 'Mode hors connexion',

  // Preferences
  PREFS_MAIN: 'Général',
  PREFS_MAIN_TITLE: 'Préférences générales',
  PREFS_STORAGE_DEFAULT_FOLDER_NOT_SELECTED:
    "Vous n'avez pas choisi de dossier d'enregistrement.<br><br>Le téléchargement est annulé",
  PREFS_DISPLAY_NORMAL_STRETCHED_SWITCH_LABEL: "Étirer l'image à la taille de l'écran",

  // Buttons, units and other parts of dialogs
  REFRESH: 'Actualiser',

  // Welcome, maintenance and connection
  ONLINE_MODE: 'Mode connecté',
  GO_OFFLINE_MODE: 'Passer en mode hors connexion',
  GO_ONLINE_MODE: 'Passer en mode connecté',
  NO_INTERNET: 'Aucune connexion Internet',

  // Sign-in form
  LOGIN_DESCRIPTION_MSG1: 'Identifiez-vous avec votre compte Talvek',
  LOGIN_DESCRIPTION_ID: 'Adresse e-mail ou numéro de mobile',
  LOGIN_DESCRIPTION_PWD: 'Mot de passe',
  LOGIN_CHECKBOX_MEMO: "Mémoriser l'identifiant et le mot de passe",
  LOGIN_PWD_FORGOTTEN: 'Mot de passe oublié ?',
  LOGIN_PWD_FORGOTTEN_LINK: FORGOTTEN_PASSWORD,
  AUTHENTICATION_ERROR_MISSING_LOGIN: 'Merci de saisir votre identifiant.',
  AUTHENTICATION_ERROR_MISSING_PASSWORD: 'Merci de saisir votre mot de passe.',
  AUTHENTICATION_ERROR_INVALID_LOGIN_FORMAT: "Le format de l'identifiant est incorrect.",
  AUTHENTICATION_ERROR_WRONG_CREDENTIALS: "L'identifiant ou le mot de passe est incorrect.",

  // Updates, release notes and terms
  CGV_TITLE: '<h1>Conditions TV</h1>',

  // Library: lists, cards and their menus
  VIDEO_LIST_TITLE: 'Mes vidéos',
  VIDEO_LIST_SUBTITLE:
    'Retrouvez ici les vidéos achetées ou louées sur <a href="#LINK#">le portail Vidéo à la Demande</a>',
  DURATION: 'Durée : #TIME#',
  MOVIE_DURATION_LABEL: 'Durée du film : #TIME#',
  COVER_RENT_MAX_WATCHING_DATE_SUBTITLE: "Disponible jusqu'au #DATE#",
  COVER_PERMANENT_DOWNLOAD_BUTTON: 'Télécharger la copie numérique',
  COVER_DOWNLOAD_BUTTON: 'Télécharger',
  COVER_OPEN_SEASON_BUTTON: 'Voir les épisodes',
  COVER_REMOVE_BUTTON_OFFLINE: 'Supprimer le téléchargement',
  EPISODE_UNIT: 'épisodes',
  EPISODE_UNIT_SINGLE: 'épisode',
  BADGE_EPISODE_VALUE: '#EPISODES# épisodes',
  BADGE_DOWNLOADED_EPISODE_VALUE: '#EPISODES# épisodes téléchargés',
  BADGE_DOWNLOADED_EPISODE_VALUE_SINGLE: '#EPISODES# épisode téléchargé',
  DIGITAL_COPY_SMALL: '<b>Copie</b> numérique',
  REMAINING_MINUTE: 'minute',
  REMAINING_MINUTES: 'minutes',
  REMAINING_HOUR: 'heure',
  REMAINING_HOURS: 'heures',
  REMAINING_DAY: 'jour',
  REMAINING_DAYS: 'jours',

  // Seasons and episodes
  SEASON_INFO_EPISODE_VALUE: '#EPISODES# épisodes',
  SEASON_INFO_EPISODE_VALUE_SINGLE: '#EPISODES# épisode',
  SEASON_COVER_REMOVE_BUTTON: 'Supprimer la saison',
  SEASON_COVER_REMOVE_BUTTON_OFFLINE: 'Supprimer les épisodes téléchargés',
  SEASON_BACK: 'Retour à la série',
  SEASON_EPISODES_COUNT: 'Épisodes #FIRST# à #LAST#',
  SEASON_DOWNLOAD_ALL: 'Télécharger tous les épisodes',
  SEASON_DOWNLOAD_ALL_AS_DIGITAL_COPY: 'Télécharger tous les épisodes en copie numérique',
  NO_EPISODES_AVAILABLE: 'Aucun épisode disponible',
  EPISODE_STATUS_TITLE: 'Statut',
  EPISODE_OFFLINE_TOOLTIP: "Cet épisode n'est pas disponible hors connexion",

  // Downloads
  DOWNLOAD_START_NOTIFICATION: 'Le téléchargement de votre vidéo a commencé.',
  VIDEO_DOWNLOAD_CREATED: 'Préparation du téléchargement',
  VIDEO_DOWNLOAD_WAITING: 'En attente de téléchargement',
  VIDEO_DOWNLOADING: 'Téléchargement en cours',
  DOWNLOAD_ERROR_TOOLTIP: 'Le téléchargement a échoué',
  DOWNLOAD_WAITING_FOR_NEW_LICENSES: 'Renouvellement des droits en cours',

  // Digital copy backup
  DIGITAL_COPY_BACKUP_SELECTION_UNSELECT_ALL: 'Tout désélectionner',

  // Empty lists and search
  NO_VIDEO_SUGGESTION_OFFLINE:
    '<div>Connectez-vous à Internet pour retrouver <a href="#LINK#">toutes vos vidéos</a></div>',

  // Player controls and panels
  OPTIONS_TOOLTIP_LABEL: 'Options',
  PLAY_TOOLTIP_LABEL: 'Lecture',
  PAUSE_TOOLTIP_LABEL: 'Pause',
  STOP_TOOLTIP_LABEL: 'Arrêter',
  MUTE_TOOLTIP_LABEL: 'Couper le son',
  VOLUME_TOOLTIP_LABEL: 'Volume',
  FULLSCREEN_TOOLTIP_LABEL: 'Plein écran',
  NORMAL_TOOLTIP_LABEL: 'Quitter le plein écran',
  BACK_TOOLTIP_LABEL: 'Retour',
  QUICK_SEEK_TOOLTIP_LABEL_PREVIOUS: 'Reculer de #VALUE# secondes',
  QUICK_SEEK_TOOLTIP_LABEL_NEXT: 'Avancer de #VALUE# secondes',
  SUMMARY_OPTIONS: 'Résumé',
  LANGUAGES_OPTIONS: 'Langues et sous-titres',
  DISPLAY_OPTIONS: 'Affichage',
  ACTORS_PREFIX: 'Avec',
  DIRECTORS_PREFIX: 'De',
  LANGUAGE_CHOICE: 'Langue',
  SUBTITLE_CHOICE: 'Sous-titres',
  SUBTITLE_FONT_SIZE: 'Taille',
  SUBTITLE_FONT_TYPE: 'Police',
  SUBTITLE_FONT_COLOR: 'Couleur',
  SUBTITLE_FONT_DEFAULT: 'Par défaut',
  SUBTITLE_FONT_ARIAL: 'Arial',
  SUBTITLE_FONT_TIMES_NEW_ROMAN: 'Times New Roman',
  SUBTITLE_FONT_GEORGIA: 'Georgia',
  DISPLAY_OPTIONS_TITLE: "Format d'image",
  DISPLAY_OPTIONS_NORMAL: 'Normal',
  DISPLAY_OPTIONS_ETIRE: 'Étiré',
  LANGUAGE_FR: 'Français',
  LANGUAGE_FR_QAD: 'Français avec audiodescription',
  LANGUAGE_EN: 'Anglais',
  LANGUAGE_ORIGINAL_VERSION: 'Version originale',
  LANGUAGE_HOH: 'Sourds et malentendants',
  LANGUAGE_NO: 'Aucun',
} as const
