/*
 * Maps the application's addresses to screens, most of them loaded on demand. Older addresses
 * redirect to their present place, and guards decide about the login, profile setup and update
 * entries before a screen is shown. Vue Router ranks paths by how specific they are, so the open
 * pattern for board positions takes only what the others leave. Shared games, records and numbered
 * reading addresses open the same analysis screen as a plain position.
 */
import type { NavigationGuard, RouteLocation, RouteRecordRaw } from 'vue-router'
import { readStudyAddress } from '@/analysis/study/studyAddress'
import { textOf } from '@/core/records/jsonValue'
import { filesTabQuery } from '@/library/filesTabQuery'
import { useClientConfigStore } from '@/stores/clientConfig'
import { authPageGuard } from './authPageGuard'

/** Sections of the settings under the names that they had before. */
export const LEGACY_SETTINGS_SECTIONS: Record<string, string> = {
  engine: 'analysis',
  cloud: 'play',
  general: 'display',
}

/**
 * These loaders are shared by several entries. The import runs on the first visit, and later ones
 * get the module that is already loaded.
 */
const analysisScreen = () => import('@/views/main/MainView.vue')
const studyScreen = () => import('@/analysis/study/StudyView.vue')
const settingsScreen = () => import('./settings/SettingsView.vue')

/** For addresses that always lead elsewhere. */
const noScreen = { render: () => null }

/**
 * True lets the navigation go on, and an outdated visit goes to the board instead. The store is
 * looked up inside the guard because Pinia need not be active yet when this module is evaluated.
 */
const onlyWhileUpdateRequired: NavigationGuard = () =>
  useClientConfigStore().updateRequired || { name: 'main' }

/**
 * Rewrites a folder address to the records screen: /records/folder/a?page=3 becomes /records with
 * root "a" and page 3 handed to filesTabQuery. A page that is missing or no number parses to NaN
 * and becomes 1, as does 0.
 */
function toFilesTab(to: RouteLocation) {
  const { path, page } = to.query
  const query = filesTabQuery({
    root: String(to.params.root),
    path: textOf(path),
    page: parseInt(String(page), 10) || 1,
  })
  return { path: '/records', query }
}

/**
 * Looks up the present name of a section: /settings/engine leads to the section "analysis". The
 * names in the route's pattern and the keys of the table must stay the same, or the lookup finds
 * nothing.
 */
const toCurrentSection = ({ params }: RouteLocation) => ({
  name: 'settings',
  params: { section: LEGACY_SETTINGS_SECTIONS[String(params.legacy)] },
})

/** Every address that no other entry takes is a position for the analysis board. */
export const APP_ROUTES: RouteRecordRaw[] = [
  {
    name: 'login',
    path: '/login',
    component: noScreen,
    beforeEnter: authPageGuard('/login'),
  },
  {
    name: 'setupProfile',
    path: '/setup-profile',
    component: noScreen,
    beforeEnter: authPageGuard('/setup-profile'),
  },
  {
    name: 'updateRequired',
    path: '/update-required',
    // The guard runs before this import, so a visitor who needs no update is sent away without
    // loading the screen.
    component: () => import('./updates/UpdateRequiredView.vue'),
    beforeEnter: onlyWhileUpdateRequired,
  },
  {
    name: 'records',
    path: '/records',
    // Folder addresses end here too, with their place in the query.
    component: () => import('@/library/home/RecordsView.vue'),
  },
  {
    name: 'recordsAll',
    path: '/records/all',
    component: () => import('@/library/allRecords/RecordsListView.vue'),
  },
  {
    name: 'recordsCollections',
    path: '/records/collections',
    component: () => import('@/library/collections/CollectionsListView.vue'),
  },
  {
    name: 'recordsRecent',
    path: '/records/recent',
    component: () => import('@/library/recent/RecentView.vue'),
  },
  { name: 'recordFolder', path: '/records/folder/:root', redirect: toFilesTab },
  {
    name: 'collection',
    path: '/records/collection/:id',
    // With props set to true, the screen receives the id from the address as a prop.
    component: () => import('@/library/collection/CollectionView.vue'),
    props: true,
  },
  {
    name: 'studyCard',
    path: '/study/card/:id',
    component: studyScreen,
    props: readStudyAddress,
  },
  {
    name: 'study',
    path: '/study/:collectionId?',
    component: studyScreen,
    props: readStudyAddress,
  },
  { name: 'profile', path: '/profile', component: () => import('./account/ProfileView.vue') },
  {
    name: 'accountDelete',
    path: '/account/delete',
    component: () => import('./account/AccountDeleteView.vue'),
  },
  {
    name: 'settings',
    path: '/settings/:section(board|play|analysis|display|sound|privacy|about)?',
    component: settingsScreen,
  },
  {
    name: 'settingsAdvanced',
    path: '/settings/:section(play|analysis)/advanced',
    component: settingsScreen,
  },
  { path: '/settings/:legacy(engine|cloud|general)', redirect: toCurrentSection },
  {
    name: 'settingsChangelog',
    path: '/settings/changelog',
    redirect: { name: 'settings', params: { section: 'about' } },
  },
  {
    name: 'skinEditor',
    path: '/settings/skins/edit/:id',
    component: () => import('@/board/skins/editor/SkinEditorView.vue'),
    // The type counts only when it is exactly "piece": ?type=piece gives "piece", while a missing
    // or unknown type gives "board".
    props: ({ params, query }) => ({
      id: params.id,
      newType: query.type === 'piece' ? 'piece' : 'board',
    }),
  },
  {
    name: 'feedback',
    path: '/feedback',
    component: () => import('@/views/feedback/FeedbackView.vue'),
  },
  { name: 'sharedGame', path: '/game/:token', component: analysisScreen },
  {
    name: 'sharedCollection',
    path: '/collection/:token',
    // The token reaches the screen as a prop.
    component: () => import('@/library/collections/SharedCollectionView.vue'),
    props: true,
  },
  {
    name: 'BoardTestView',
    path: '/boardtest',
    component: () => import('@/board/BoardTestView.vue'),
  },
  { name: 'kestrune', path: '/kestrune', component: () => import('./KestruneTestView.vue') },
  { name: 'record', path: '/r/:rid', component: analysisScreen },
  { name: 'collectionRead', path: '/c/:cid/:n', component: analysisScreen },
  { name: 'allRead', path: '/all/:n', component: analysisScreen },
  { name: 'uncatRead', path: '/u/:n', component: analysisScreen },
  { name: 'jieqi', path: '/jieqi', redirect: '/' },
  // A slash too many.
  { path: '/:slashes(/+)', redirect: '/' },
  { name: 'main', path: '/:fen*', component: analysisScreen },
]
