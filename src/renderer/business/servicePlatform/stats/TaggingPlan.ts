/*
 * Maps events of the application's bus to the labels under which the audience measurement reports
 * them, as a constant table without logic of its own. An entry either counts an action, with a
 * zone if it has one, or names a duration by its `timingLabel`. The event names come from two
 * sets, `Events` and `IPCEvents`, and both fit `BusName`. Labels are plain strings that the
 * compiler can't check against the measurement, so a changed label is simply reported under a new
 * name. Nothing here infers privacy either: an event whose data must stay on the computer needs
 * `isPrivate` in its own entry, as `UPDATE_ERROR` has it.
 */
import { IPCEvents } from '@/ipcevents'
import { Events } from '@/renderer/events'
import type { BusName } from '@/renderer/utils/bus'

/** How a bus event is reported: as something that the user did, or as how long something took. */
export type TaggingPlanEntry = {
  /**
   * Not a unique key: `VIDEO_DOWNLOAD_END` stands in the plan twice, as the action
   * `fin_telechargement_succes` in the zone `download` and as the timing `fin_telechargement`.
   * Code that took just the first entry of a name, or built a map by name, would lose one of the
   * two reports. In the union below, the action form declares `timingLabel` as undefined so that
   * TypeScript lets the field be read on either form and tells them apart by it; without that,
   * reading it on an entry would not compile.
   */
  name: BusName
  /** The event's data is not sent: an error can name the user's own folder. */
  isPrivate?: true
} & ({ zone?: string; action: string; timingLabel?: undefined } | { timingLabel: string })

/** What the audience measurement counts, in the order in which it is reported. */
export const TaggingPlan: readonly TaggingPlanEntry[] = [
  { name: Events.VIDEO_DOWNLOAD, action: 'telecharger_ticket_video' },
  { name: Events.VIDEO_CHOOSE_QUALITY, action: 'choisir_qualite_video' },
  { name: Events.VIDEO_DOWNLOAD_END, zone: 'download', action: 'fin_telechargement_succes' },
  { name: Events.VIDEO_DOWNLOAD_ERROR, zone: 'download', action: 'fin_telechargement_erreur' },
  { name: Events.VIDEO_PLAY, action: 'lire_ticket_video' },
  { name: Events.PLAYER_CLOSE, action: 'stopper_ticket_video' },
  { name: Events.VIDEO_REMOVE, action: 'supprimer_ticket_video' },
  { name: Events.PLAYER_LANGUAGE_CHANGE, zone: 'player_menu', action: 'changer_langue_audio' },
  { name: Events.PLAYER_SUBTITLE_SHOW, zone: 'player_menu', action: 'afficher_sous_titre' },
  { name: Events.PLAYER_SUBTITLE_HIDE, zone: 'player_menu', action: 'masquer_sous_titre' },
  { name: Events.PLAYER_SUBTITLE_CHANGE, zone: 'player_menu', action: 'changer_sous_titre' },
  { name: Events.PLAYER_SUBTITLES_FONT_CHANGED, zone: 'player_menu', action: 'changer_sous_titre_police' },
  {
    name: Events.PLAYER_SUBTITLES_FONT_SIZE_CHANGED,
    zone: 'player_menu',
    action: 'changer_sous_titre_taille',
  },
  {
    name: Events.PLAYER_SUBTITLES_FONT_COLOR_CHANGED,
    zone: 'player_menu',
    action: 'changer_sous_titre_couleur',
  },
  {
    name: Events.PLAYER_SUBTITLES_BACKGROUND_COLOR_CHANGED,
    zone: 'player_menu',
    action: 'changer_sous_titre_couleur_fond',
  },
  { name: Events.PLAYER_SUBTITLES_DEFAULT, zone: 'player_menu', action: 'changer_sous_titre_defaut' },
  { name: Events.PLAYER_OPTIONS, zone: 'player_control_bar', action: 'afficher_options' },
  { name: Events.PLAYER_TOGGLE_FULLSCREEN, zone: 'player_control_bar', action: 'afficher_plein_ecran' },
  { name: Events.PLAYER_VOLUME_CHANGED, zone: 'player_control_bar', action: 'changer_volume' },
  { name: Events.PLAYER_AUDIO_3D_TOGGLED, zone: 'player_control_bar', action: 'changer_audio3d' },
  { name: Events.PLAYER_MUTED, zone: 'player_control_bar', action: 'changer_mute' },
  { name: Events.PLAYER_PAUSED, zone: 'player_control_bar', action: 'changer_pause' },
  { name: Events.PLAYER_SEEK_TIMELINE, zone: 'player_control_bar', action: 'changer_position_lecture' },
  { name: Events.PLAYER_QUICK_SEEK, zone: 'player_control_bar', action: 'changer_position_lecture_quick' },
  { name: Events.PLAYER_INFO_PANEL_SHOW, zone: 'player_control_bar', action: 'afficher_info' },
  { name: Events.PLAYER_LANGUAGE_PANEL_SHOW, zone: 'player_control_bar', action: 'afficher_langues' },
  { name: Events.PLAYER_SHOW_OPTIONS, zone: 'player_menu', action: 'afficher_option' },
  { name: Events.PLAYER_DISPLAY_MODE_CHANGE, zone: 'player_menu', action: 'changer_affichage_video' },
  { name: Events.PLAYER_OPTIONS_BACK, zone: 'player_menu', action: 'retour_options' },
  { name: Events.PLAYER_OPTIONS_CLOSE, zone: 'player_menu', action: 'fermer_options' },
  { name: Events.OFFLINE_MODE, zone: 'header', action: 'changer_offline' },
  { name: Events.LOGIN_AUTHENTICATE, zone: 'main', action: 'identifier_utilisateur' },
  { name: Events.LOGIN_CANCEL, zone: 'main', action: 'annuler_identifier_utilisateur' },
  { name: Events.SIGNOUT, zone: 'identite', action: 'deconnecter' },
  { name: Events.NETWORK_ONLINE_STATUS, zone: 'network', action: 'changer_reseau' },
  { name: IPCEvents.APP_READY, action: 'lancer_application' },
  { name: IPCEvents.APP_CLOSE, action: 'fermer_application' },
  { name: IPCEvents.UPDATE_ERROR, zone: 'update', action: 'maj_erreur', isPrivate: true },
  { name: IPCEvents.UPDATE_AVAILABLE, zone: 'update', action: 'maj_disponible' },
  { name: IPCEvents.UPDATE_DOWNLOADED, zone: 'update', action: 'maj_telechargee' },
  { name: IPCEvents.UPDATE_INSTALLED, zone: 'update', action: 'maj_installee' },
  { name: Events.VIDEO_DOWNLOAD_END, timingLabel: 'fin_telechargement' },
  { name: Events.VIDEO_STOP, timingLabel: 'fin_lecture' },
  { name: IPCEvents.BACKUP_DIGITAL_COPY, zone: 'compte', action: 'backup_copies_numeriques' },
  {
    name: Events.BACKUP_DIGITAL_COPY_STEP,
    zone: 'fenetre_modale_copie_numerique',
    action: 'afficher_backup_copies_numeriques_etape',
  },
]
