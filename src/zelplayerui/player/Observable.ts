import { shallowReactive } from 'vue'

/**
 * Components follow the fields of such an object, but not the insides of the records and lists in them. So these are
 * replaced, never changed in place, and a host gets back the very object that it gave.
 */
export abstract class Observable {
  constructor() {
    // From here on `this` is the observed object, in the fields and the constructors of subclasses, too.
    return shallowReactive(this)
  }
}
