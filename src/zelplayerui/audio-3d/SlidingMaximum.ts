/**
 * The highest of the last values, for about one comparison a value: the values lie in a ring of sections, and only a
 * section whose highest value is overwritten is searched again.
 */
export class SlidingMaximum {
  private readonly values: Float64Array
  /** The highest value of each section, and where it lies. */
  private readonly maxima: Float64Array
  private readonly places: Int32Array
  private length = 0
  private sectionLength = 1
  private place = 0
  private section = 0
  /** The highest value outside the section that is written to. */
  private elsewhere = 0

  constructor(capacity: number) {
    this.values = new Float64Array(capacity)
    this.maxima = new Float64Array(capacity)
    this.places = new Int32Array(capacity)
  }

  /** Drops all values, and covers the last `length` ones from now on. No value may be negative. */
  reset(length: number): void {
    this.length = length
    this.sectionLength = Math.floor(Math.sqrt(length))
    this.place = this.section = this.elsewhere = 0
    this.values.fill(0)
    this.maxima.fill(0)
    this.places.fill(0)
  }

  /** The highest value, this one included. */
  add(value: number): number {
    const { values, maxima, places, section } = this
    values[this.place] = value
    if (value >= maxima[section]!) {
      maxima[section] = value
      places[section] = this.place
    } else if (places[section] === this.place) {
      this.searchSection()
    }
    const highest = Math.max(maxima[section]!, this.elsewhere)
    this.advance()
    return highest
  }

  private advance(): void {
    this.place = (this.place + 1) % this.length
    if (this.place % this.sectionLength !== 0) return
    this.section = this.place / this.sectionLength
    this.elsewhere = 0
    const sections = Math.ceil(this.length / this.sectionLength)
    for (let each = 0; each < sections; each++) {
      if (each !== this.section) this.elsewhere = Math.max(this.elsewhere, this.maxima[each]!)
    }
  }

  private searchSection(): void {
    const start = this.section * this.sectionLength
    const end = Math.min(start + this.sectionLength, this.length)
    let highest = start
    for (let place = start; place < end; place++) {
      if (this.values[place]! > this.values[highest]!) highest = place
    }
    this.maxima[this.section] = this.values[highest]!
    this.places[this.section] = highest
  }
}
