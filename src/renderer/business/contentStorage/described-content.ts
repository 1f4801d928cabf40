/*
 * Lists the readers for the fields that collections and videos store alike; both spread this table
 * into their own and derive their record types from it.
 */
import type { Content, Person } from '@/renderer/model/contents/Content'
import { either, listOf, number, recordOf, text, type Fields } from '@/renderer/utils/fields'

/**
 * `Required` demands an entry even for optional fields of `Person`.
 */
const persons = listOf<Person>(
  recordOf({ firstName: text, lastName: text, character: text } satisfies Required<Fields<Person>>),
)

/** The fields that are stored of every title. Its images are stored apart. */
export const describedContent = {
  id: text,
  title: text,
  coverUrl: text,
  bannerUrl: text,
  categoryId: text,
  genres: listOf(text),
  superGenres: listOf(text),
  productionDate: either(text, number),
  productionCountries: listOf(text),
  actors: persons,
  directors: persons,
  summary: text,
  synopsis: text,
  duration: number,
} satisfies Fields<Content>
