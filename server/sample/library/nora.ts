/*
 * Gathers the top-level collections into one list, while nested ones come along inside their
 * parents.
 */
import type { SampleFendle } from '../sampleTypes'
import { books } from './books'
import { choir } from './choir'
import { family } from './family'
import { garden } from './garden'
import { home } from './home'
import { ideas } from './ideas'
import { inbox } from './inbox'
import { kitchen } from './kitchen'
import { travel } from './travel'
import { work } from './work'

/**
 * Array order is inbox first, ideas last. Entries are the imported objects themselves, not copies.
 */
export const noraLibrary: SampleFendle[] = [
  inbox,
  home,
  family,
  kitchen,
  garden,
  work,
  travel,
  books,
  choir,
  ideas,
]
