import { idFrom } from '../../ids/recordId'
import type {
  Amount,
  CookingSession,
  IngredientLine,
  NutritionEvidence,
  Occurrence,
  PersonalChange,
  RecipeRecord,
  RecipeRecordContent,
  RecipeSelection,
  RecipeTimer,
  RecipeVersion,
  SavedChange,
  StepLine,
} from './recordContents'

const TIME = '2026-03-01T10:00:00.000Z'

export function testAmount(text: string, value: number | null, unit: string | null = null): Amount {
  return { value, upperValue: null, unit, text, volumeConvention: null }
}

export function testIngredient(
  id: string,
  text: string,
  amount = testAmount('1', 1),
  overrides: Partial<IngredientLine> = {},
): IngredientLine {
  return { id, text, amount, preparation: null, group: null, optional: false, ...overrides }
}

export function testStep(id: string, text: string, overrides: Partial<StepLine> = {}): StepLine {
  return { id, text, ingredientUses: null, equipmentIds: [], video: null, ...overrides }
}

export function testVersion(overrides: Partial<RecipeVersion> = {}): RecipeVersion {
  return {
    kind: 'source_revision',
    sourceId: 'source',
    sourceVersion: '1',
    title: 'Soup',
    yield: 4,
    ingredients: [],
    equipment: [],
    steps: [],
    issues: [],
    ...overrides,
  } as RecipeVersion
}

export function testChange(
  target: PersonalChange['target'],
  sourceRevisionId = 'version',
): PersonalChange {
  return { kind: 'personal_change', sourceRevisionId, target }
}

export function savedChange(id: string, content: SavedChange['content']): SavedChange {
  return { id, revision: 1, content }
}

export function testSelection(overrides: Partial<RecipeSelection> = {}): RecipeSelection {
  return {
    kind: 'selection',
    sourceRevisionId: 'version',
    cookingServings: null,
    batchScale: 1,
    portion: null,
    finishedWeight: null,
    ...overrides,
  }
}

export function testSession(overrides: Partial<CookingSession> = {}): CookingSession {
  return {
    ...testSelection(),
    kind: 'cooking_session',
    personalChanges: [],
    sessionChanges: [],
    sessionChangesRevision: 0,
    currentStepId: null,
    checkedUses: [],
    finishedAt: null,
    foodSnapshots: [],
    ...overrides,
  }
}

export function testOccurrence(overrides: Partial<Occurrence> = {}): Occurrence {
  return {
    kind: 'occurrence',
    sourceRevisionId: 'version',
    personalChanges: [],
    sessionChanges: [],
    sessionId: null,
    occurredAt: TIME,
    cookingServings: null,
    batchScale: 1,
    note: null,
    ...overrides,
  }
}

export function testFood(overrides: Partial<NutritionEvidence> = {}): NutritionEvidence {
  return {
    kind: 'nutrition_evidence',
    sourceRevisionId: 'version',
    ingredientId: 'ingredient',
    personalChanges: [],
    sessionChanges: [],
    amount: testAmount('1', 1),
    included: true,
    foodOrigin: 'person',
    food: { type: 'unknown' },
    ...overrides,
  }
}

export function testTimer(overrides: Partial<RecipeTimer> = {}): RecipeTimer {
  return {
    kind: 'timer',
    sessionId: 'cook',
    stepId: null,
    name: 'Rice',
    state: 'ready',
    durationSeconds: 600,
    remainingSeconds: 600,
    timeCertain: true,
    startedAt: null,
    deadlineAt: null,
    clockAnchor: null,
    alertDeviceId: 'phone',
    alertId: null,
    ...overrides,
  }
}

export function testRecord(
  id: string,
  content: RecipeRecordContent,
  overrides: Partial<RecipeRecord> = {},
): RecipeRecord {
  const times = { createdAt: TIME, updatedAt: TIME, deletedAt: null }
  return { id, recipeId: idFrom('recipe'), revision: 1, content, ...times, ...overrides }
}
