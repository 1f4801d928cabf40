import { shallowReactive } from 'vue'

/**
 * What components show of such an object follows its fields. The records and lists in them are replaced, never changed
 * in place, so a host gets back the very object that it gave.
 */
export abstract class Observable {
  constructor() {
    // From here on `this` is the observed object, in the fields and the constructors of subclasses, too.
    return shallowReactive(this)
  }
}
