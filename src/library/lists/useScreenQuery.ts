import { computed } from 'vue'
import { type LocationQuery, useRoute } from 'vue-router'

/** The query of the calling screen's address. What another screen is called with isn't meant for it. */
export function useScreenQuery() {
  const route = useRoute()
  const { name } = route
  return computed<LocationQuery>((before) => (before && route.name !== name ? before : route.query))
}
