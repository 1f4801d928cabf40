/**
 * The names of the window's screens. Each contains the names of the screens above it: other code checks whether a name
 * begins with or contains another.
 */
export const Routes = {
  LoginScreen: 'LoginScreen',
  Welcome: 'LoginScreen/welcome',
  WelcomeOffline: 'LoginScreen/offline',
  Login: 'LoginScreen/login',
  Maintenance: 'Maintenance',
  Home: 'Home',
  Player: 'Home/Player',
  Videos: 'Home/videos',
  Categories: 'Home/videos/categories',
  Search: 'Home/videos/search',
  Category: 'Home/videos/categories/category',
  Series: 'Home/videos/Series',
  Seasons: 'Home/videos/Series/Seasons',
  Pack: 'Home/videos/Pack',
  Downloads: 'Home/downloads',
  DownloadsCategories: 'Home/downloads/categories',
  DownloadsSeries: 'Home/downloads/Series',
  DownloadsSeasons: 'Home/downloads/Series/Seasons',
  DownloadsPack: 'Home/downloads/Pack',
} as const
export type Routes = (typeof Routes)[keyof typeof Routes]
