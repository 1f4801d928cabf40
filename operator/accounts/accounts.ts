/** The customers that can sign in: one for each kind of account that the application meets. */
export interface Account {
  id: string
  displayName: string
  email: string
  /** What the card on the sign-on page says about him. */
  about: string
  householdId: string
  /** The platform's name for the catalogue that serves this household. */
  application: string
  accountStatus: 'REGISTERED' | 'NOT_REGISTERED' | 'NOT_ELIGIBLE' | 'SUSPENDED'
  /** "suspended" closes the account whatever its status says. */
  switchedInstanceCause: string
  inAllowedCountry: boolean
  registrationRefused: boolean
  /** The sign-on service knows the customer and turns him away. */
  blocked: boolean
  library: 'complete' | 'small' | 'empty' | 'huge'
  /** Whether the platform sorts the titles into categories. */
  catalogue: 'COMPOSITE' | 'SIMPLE'
}

/** Every ready-made customer signs in with it. */
export const password = 'ciravel'

const ordinary = {
  application: 'PCAPP',
  accountStatus: 'REGISTERED',
  switchedInstanceCause: '',
  inAllowedCountry: true,
  registrationRefused: false,
  blocked: false,
  library: 'small',
  catalogue: 'COMPOSITE',
} as const

export const accounts: readonly Account[] = [
  {
    ...ordinary,
    id: 'jeanne',
    displayName: 'Jeanne Orvillac',
    email: 'jeanne.orvillac@courriel.example',
    about: 'Toute la vidéothèque : achats, locations, cadeaux, séries',
    householdId: 'HH2',
    library: 'complete',
  },
  {
    ...ordinary,
    id: 'camille',
    displayName: 'Camille Tressange',
    email: 'camille.tressange@courriel.example',
    about: 'Quelques films et une série',
    householdId: 'HH1',
  },
  {
    ...ordinary,
    id: 'basile',
    displayName: 'Basile Montaubray',
    email: 'basile.montaubray@courriel.example',
    about: 'Outre-mer, une liste sans catégories',
    householdId: 'HH3',
    application: 'PCDOM',
    catalogue: 'SIMPLE',
  },
  {
    ...ordinary,
    id: 'solene',
    displayName: 'Solène Quervoy',
    email: 'solene.quervoy@courriel.example',
    about: 'Cliente toute neuve, sans aucune vidéo',
    householdId: 'HH4',
    library: 'empty',
  },
  {
    ...ordinary,
    id: 'hugo',
    displayName: 'Hugo Lanterrade',
    email: 'hugo.lanterrade@courriel.example',
    about: 'Première connexion : ordinateur à enregistrer',
    householdId: 'HH5',
    accountStatus: 'NOT_REGISTERED',
  },
  {
    ...ordinary,
    id: 'ines',
    displayName: 'Inès Valdarbon',
    email: 'ines.valdarbon@courriel.example',
    about: 'Enregistrement de l’ordinateur refusé',
    householdId: 'HH6',
    accountStatus: 'NOT_REGISTERED',
    registrationRefused: true,
  },
  {
    ...ordinary,
    id: 'marius',
    displayName: 'Marius Pellegarde',
    email: 'marius.pellegarde@courriel.example',
    about: 'Offre sans vidéo à la demande',
    householdId: 'HH7',
    accountStatus: 'NOT_ELIGIBLE',
  },
  {
    ...ordinary,
    id: 'agathe',
    displayName: 'Agathe Rouvrelle',
    email: 'agathe.rouvrelle@courriel.example',
    about: 'Ligne suspendue',
    householdId: 'HH8',
    switchedInstanceCause: 'Suspended',
  },
  {
    ...ordinary,
    id: 'theo',
    displayName: 'Théo Brissandier',
    email: 'theo.brissandier@courriel.example',
    about: 'En voyage hors de la zone du service',
    householdId: 'HH9',
    inAllowedCountry: false,
  },
  {
    ...ordinary,
    id: 'lucie',
    displayName: 'Lucie Farandole',
    email: 'lucie.farandole@courriel.example',
    about: 'Compte bloqué par le service d’identification',
    householdId: 'HH10',
    blocked: true,
  },
  {
    ...ordinary,
    id: 'archives',
    displayName: 'Les Archives du Grenier',
    email: 'archives@courriel.example',
    about: '5 000 titres en 20 catégories',
    householdId: 'HH11',
    library: 'huge',
  },
]
