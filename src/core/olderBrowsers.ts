/**
 * The entry page lets every browser in that knows optional chaining. What the language has gained
 * since then as functions is filled in here, for the page and for each worker: import this first.
 */
import 'core-js/es/array/at'
import 'core-js/es/array/find-last'
import 'core-js/es/array/find-last-index'
import 'core-js/es/array/to-reversed'
import 'core-js/es/array/to-sorted'
import 'core-js/es/array/to-spliced'
import 'core-js/es/array/with'
import 'core-js/es/object/has-own'
import 'core-js/es/promise/any'
import 'core-js/es/string/at'
import 'core-js/es/string/replace-all'
import 'core-js/es/typed-array/at'
import 'core-js/es/typed-array/find-last'
import 'core-js/es/typed-array/find-last-index'
import 'core-js/es/typed-array/to-reversed'
import 'core-js/es/typed-array/to-sorted'
import 'core-js/es/typed-array/with'
import 'core-js/web/structured-clone'
