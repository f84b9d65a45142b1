import { z } from 'zod'
import { article } from './kinds/article'
import { book } from './kinds/book'
import { event } from './kinds/event'
import { film } from './kinds/film'
import { org } from './kinds/org'
import { other } from './kinds/other'
import { person } from './kinds/person'
import { place } from './kinds/place'
import { podcast } from './kinds/podcast'
import { product } from './kinds/product'
import { recipe } from './kinds/recipe'
import { task } from './kinds/task'
import { topic } from './kinds/topic'
import { website } from './kinds/website'

/** All kinds of things, by their names in tables and on the network. */
export const thingKinds = {
  person,
  place,
  org,
  topic,
  other,
  recipe,
  movie_tv: film,
  book,
  product,
  article_paper: article,
  podcast,
  event,
  task,
  website,
}

export type ThingKind = keyof typeof thingKinds

export const thingKindSchema = z.enum(Object.keys(thingKinds) as ThingKind[])
