/** What can be chosen from the drawer and happens on the screen itself; everything else is a place to go to. */
export type DrawerItem =
  | 'readingSource'
  | 'localBook'
  | 'gameAnalysis'
  | 'displayMode'
  | 'import'
  | 'share'
  | 'firstGuide'
  | 'tour'
  | 'install'
  | 'feedback'
