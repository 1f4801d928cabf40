/**
 * Texts that the application needs beyond the agreed table of `fr.ts`: a new one goes here. The same rules hold for
 * `#NAME#` and for tags.
 */
export const ownTexts = {
  // Start and sign-on
  START_IMPOSSIBLE: 'Ciravel ne peut pas démarrer',
  START_IMPOSSIBLE_DETAIL:
    'Son fichier de configuration est absent ou endommagé. Merci de réinstaller l’application.',
  START_WITHOUT_FOLDER:
    'Vérifiez que vous avez le droit d’écrire dans son dossier #FOLDER#. Si Ciravel est ouvert mais ne répond plus, redémarrez votre ordinateur.',
  SIGN_ON_NOT_LOADED: 'La page d’identification ne s’est pas ouverte',
  SIGN_ON_NOT_LOADED_DETAIL: 'Vérifiez votre connexion à Internet, ou réessayez un peu plus tard.',
  SIGN_ON_LOADING: 'Connexion en cours',
  DISK_FULL: 'Le disque est plein',
  DISK_FULL_DETAIL:
    'Ciravel ne peut plus rien enregistrer sur cet ordinateur. Supprimez des vidéos téléchargées ou d’autres fichiers pour faire de la place.',

  // Playback screen
  PLAYER_INTERRUPTED:
    'La lecture de votre vidéo s’est interrompue.<br>Merci de la relancer ou, si le problème persiste, de redémarrer Ciravel.',
  REST_AWAITED:
    'La suite de cette vidéo n’a pas encore pu être téléchargée.<br>Vous pourrez continuer la lecture dès qu’elle sera sur votre ordinateur.',

  // Messages: what a screen reader says of their icon
  MESSAGE_ERROR: 'Erreur',
  MESSAGE_INFO: 'Information',
  MESSAGE_SUCCESS: 'Succès',
  DETAILS_ERROR:
    "Les informations sur ces vidéos n'ont pas pu être récupérées. Veuillez réessayer plus tard.",
  LINK_NOT_OPENED:
    "Votre navigateur ne s'est pas ouvert.<br>Vous pouvez y saisir vous-même cette adresse :<br>#ADDRESS#",

  // Library
  HEADER_NOTIFICATIONS: 'Notifications',
  LIST_LOADING: 'Chargement',
  CATEGORIES: 'Catégories',
  FILTERS: 'Filtres',
  FILTER_ALL_AUDIENCES: 'Tout public',
  FILTER_WITHOUT_CONTENT: "Vous n'avez pas de contenus pour le filtre #FILTER#.",
  FILTER_OFF: 'Désactiver filtre',
  HIGH_DEFINITION: 'haute définition',
  /** Put into the texts of a title's menu, as `#CONTENT#`. */
  THE_FILM: 'le film',
  OF_THE_FILM: 'du film',
  THE_EPISODE: "l'épisode",
  OF_THE_EPISODE: "de l'épisode",
  GIVE_UP_REPLACEMENT_TITLE: 'Nouvelle version',
  GIVE_UP_REPLACEMENT:
    '<span class="talvek">Arrêter le téléchargement de la nouvelle version de &laquo #VIDEO# &raquo ?</span><br><br><span class="popin-subtitle">La vidéo déjà téléchargée reste sur votre ordinateur.</span>',
  FOLDER_AWAITED:
    "Vous n'avez pas choisi de dossier d'enregistrement.<br><br>Vos téléchargements commenceront dès que l'ancien dossier sera de nouveau disponible, ou que vous en aurez choisi un autre dans les préférences.",
  /** Put into `QUALITY_CHOICE_VALIDATE`. */
  ALL_VIDEOS: 'toutes les vidéos',

  // Columns of a season's episodes
  EPISODE_TITLE: 'Episode',
  EPISODE_POSITION_TITLE: 'Position de lecture',
  EPISODE_AVAILABILITY_TITLE: 'Disponibilité',
  EPISODE_ACTIONS_TITLE: 'Actions',
} as const
