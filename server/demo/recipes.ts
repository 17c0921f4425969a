import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

/** The name, the tags, and how it is made, with a video's id on YouTube in front of some. */
const RECIPES = `
  Ensalada de garbanzos y atún = almuerzo, rápida = Escurre los garbanzos y mézclalos con el atún, tomate, pepino y cebolla. Aliña con aceite, limón y perejil.
  Gachas de avena con manzana = desayuno, vegetariana = Cuece 50 g de avena en leche durante cinco minutos. Añade la manzana en dados y canela.`

const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }
const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }

const recipeOf = (line: string) => {
  const [name = '', tags = '', description = ''] = line.split(' = ').map(part => part.trim())
  return { name, description, tags: tags.split(', '), url: false as const, images: false as const }
}

export function writeRecipes() {
  const dates = { createdAt: daysFromNow(-200), updatedAt: daysFromNow(-30), removed: false }
  RECIPES.trim()
    .split('\n')
    .forEach((line, at) => {
      const author = at % 5 === 4 ? BY_PLATFORM : at % 7 === 3 ? BY_MEMBER : BY_OWNER
      db.Recipes.insert({ _id: `sampleRecipe${at + 1}`, ...recipeOf(line), ...author, ...dates })
    })
  db.ItemsToValidate.insert({
    _id: 'sampleWaitingRecipe',
    ...recipeOf(
      'Tortilla de espinacas = cena, rápida = Saltea las espinacas, mézclalas con tres huevos batidos y cuaja la tortilla a fuego lento.',
    ),
    ...{ type: 'recipes', ...BY_MEMBER, ...dates, createdAt: daysFromNow(-1) },
    ...{ validated: false, handedInAt: daysFromNow(-1), replaces: false },
  })
}
