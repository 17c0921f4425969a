import type { FoodInMeal, Meal, MealOption, NutritionPlan } from '@/both/contract/nutritionPlans'
import { totalsOf, valuesFor, withEnergy } from '@/both/nutrition'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

// For 100 g: kcal, protein, carbohydrates, fat and fibre; then the household measures with their grams.
const FOODS = `
Copos de avena|specific|372|13.5|58.7|7|10|Cucharada sopera:10,Taza:80
Yogur griego natural|specific|97|9|4|5||Unidad:125
Leche semidesnatada|specific|46|3.5|4.8|1.6||Vaso:200
Plátano|specific|89|1.1|22.8|0.3|2.6|Unidad:120
Frutos rojos|specific|43|1.1|9.6|0.4|5.3|Puñado:60
Nueces|specific|654|15.2|13.7|65.2|6.7|Unidad:5,Puñado:30
Pan integral de centeno|specific|259|8.5|48.3|3.3|5.8|Rebanada:35
Huevo de gallina|specific|150|12.5|0.7|11.1||Unidad:60
Aguacate|specific|160|2|8.5|14.7|6.7|Media unidad:100
Tomate|specific|18|0.9|3.9|0.2|1.2|Unidad:120
Aceite de oliva virgen extra|specific|899|0|0|99.9||Cucharada sopera:10,Cucharadita:5
Pechuga de pollo|specific|112|23.3|0|2.1||Filete:130
Salmón|specific|208|20.4|0|13.4||Rodaja:150
Atún al natural|specific|108|25.2|0|0.7||Lata:56
Arroz basmati cocido|specific|130|2.7|28.2|0.3|0.4|Taza:160
Lentejas cocidas|specific|116|9|20.1|0.4|7.9|Cucharón:90
Patata cocida|specific|86|1.7|20|0.1|1.8|Unidad mediana:150
Brócoli|specific|34|2.8|6.6|0.4|2.6|Taza:90
Ensalada variada|specific|20|1.3|3.3|0.2|1.6|Plato:150
Calabacín|specific|17|1.2|3.1|0.3|1|Unidad:200
Manzana|specific|52|0.3|13.8|0.2|2.4|Unidad:180
Queso fresco batido 0 %|specific|46|8|3.5|0.1||Unidad:250
Requesón|specific|98|11.1|3.4|4.3||Cucharada sopera:25
Chocolate negro 85 %|specific|580|10|22|46|12|Onza:10
Fruta de temporada|generic|52|0.6|12.5|0.3|2.2|Manzana:100,Pera:90,Naranja:115,Kiwi:85,Fresas:145
Pescado blanco|generic|82|18|0|0.9||Merluza:100,Bacalao:98,Lenguado:105,Rape:110
Proteína de suero|supplement|390|78|7|6||Cacito:30
`
  .trim()
  .split('\n')
  .map((line, index): FoodInMeal => {
    const [name = '', type, energy, protein, carbs, fat, fiber, measures = ''] = line.split('|')
    const values = {
      energy: Number(energy),
      protein: Number(protein),
      carbs: Number(carbs),
      fat: Number(fat),
    }
    const all = { ...values, ...(fiber && { fiber: Number(fiber) }) }
    const options = measures.split(',').map(measure => {
      const [optionName = '', grams] = measure.split(':')
      return { optionName, optionValue: Number(grams) }
    })
    return {
      ...{ _id: `sampleMealFood${index + 1}`, name, type: type as FoodInMeal['type'], ...all },
      ...{ options: { default: options }, valuesQuantity: { quantity: 100, ...all } },
    }
  })

/** From "2 Rebanada de Pan integral" or "150 Salmón": without a measure it is in grams. */
const food = (text: string): FoodInMeal => {
  const found = FOODS.find(({ name }) => text.endsWith(name))!
  const [quantity = '', ...words] = text.slice(0, -found.name.length).replace(/ de $/, '').trim().split(' ')
  const { default: measures = [] } = found.options as {
    default: { optionName: string; optionValue: number }[]
  }
  const chosen = measures.find(({ optionName }) => optionName === words.join(' '))
  const measure = chosen && { name: chosen.optionName, value: chosen.optionValue }
  const entry = measure ? { ...found, measure } : found
  return { ...entry, valuesQuantity: valuesFor(entry, quantity) }
}

const option = (foods: string): MealOption => ({ foodInTheMeal: foods.split(' + ').map(food), recipes: [] })
let meals = 0
const meal = (mealName: string, mealDescription: string, ...options: string[]): Meal => ({
  ...{ mealId: 100_000 + ++meals, mealName, mealDescription, selectedOption: 0, option: options.map(option) },
})

const BREAKFAST = [
  '50 Copos de avena + 1 Unidad de Yogur griego natural + 1 Puñado de Frutos rojos + 4 Unidad de Nueces',
  '2 Rebanada de Pan integral de centeno + 2 Unidad de Huevo de gallina + 60 Aguacate',
  '1 Vaso de Leche semidesnatada + 40 Copos de avena + 1 Unidad de Plátano',
]
const TRAINING = [
  meal('Desayuno', 'Entre 60 y 90 minutos antes de entrenar.', ...BREAKFAST),
  meal('Media mañana', '', '1 Unidad de Manzana + 1 Cacito de Proteína de suero'),
  meal(
    'Comida',
    'Primero la verdura. Si tienes prisa, el pollo puede ser del día anterior.',
    '1 Filete de Pechuga de pollo + 1 Taza de Arroz basmati cocido + 1 Plato de Ensalada variada + 1 Cucharada sopera de Aceite de oliva virgen extra',
    '2 Cucharón de Lentejas cocidas + 1 Lata de Atún al natural + 1 Unidad de Tomate + 1 Cucharadita de Aceite de oliva virgen extra',
  ),
  meal('Merienda', '', '1 Unidad de Queso fresco batido 0 % + 150 Fruta de temporada'),
  meal(
    'Cena',
    'Al menos dos horas antes de acostarte.',
    '1 Rodaja de Salmón + 1 Unidad mediana de Patata cocida + 2 Taza de Brócoli',
    '180 Pescado blanco + 1 Unidad de Calabacín + 1 Cucharada sopera de Aceite de oliva virgen extra',
  ),
]
const REST = [
  meal('Desayuno', '', BREAKFAST[1]!, BREAKFAST[0]!),
  meal(
    'Comida',
    '',
    '180 Pescado blanco + 1 Plato de Ensalada variada + 1 Unidad mediana de Patata cocida + 1 Cucharada sopera de Aceite de oliva virgen extra',
  ),
  meal('Merienda', '', '150 Fruta de temporada + 2 Onza de Chocolate negro 85 %'),
  meal(
    'Cena',
    'Sin pan.',
    '2 Unidad de Huevo de gallina + 1 Unidad de Calabacín + 1 Unidad de Tomate + 2 Cucharada sopera de Requesón',
  ),
]

const recipe = (number: number) => [`sampleRecipe${number}`]
TRAINING[0]!.option[2]!.recipes = recipe(2)
TRAINING[4]!.option[0]!.recipes = recipe(3)
REST[1]!.option[0]!.recipes = recipe(10)

const target = (protein: number, carbs: number, fat: number) => withEnergy({ protein, carbs, fat })
const plan = (_id: string, content: Omit<NutritionPlan, '_id'>, days: number): NutritionPlan => ({
  ...{ _id, owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false },
  ...{ removed: false, createdAt: daysFromNow(days), updatedAt: daysFromNow(days) },
  ...content,
  valuesPlan: totalsOf(content.meals ?? []),
})

const PLANS = [
  plan(
    'sampleNutrition',
    {
      name: 'Mediterránea, 1.800 kcal',
      description: 'Para perder grasa sin pasar hambre. Cambia de opción cuando quieras: cuentan lo mismo.',
      meals: TRAINING,
      valuesTarget: target(135, 180, 60),
    },
    -60,
  ),
  plan(
    'sampleNutritionRest',
    {
      name: 'Día de descanso, con más verdura y menos pan',
      description: '',
      meals: REST,
      valuesTarget: target(110, 110, 65),
    },
    -45,
  ),
  plan(
    'sampleNutritionColleague',
    {
      name: 'Volumen limpio para quien entrena cinco días a la semana y come fuera de casa',
      description: 'Cinco comidas, dos de ellas para llevar.',
      meals: [
        ...TRAINING,
        meal('Antes de dormir', '', '1 Unidad de Queso fresco batido 0 % + 4 Unidad de Nueces'),
      ],
      valuesTarget: target(160, 300, 80),
      ...{ owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' },
    },
    -20,
  ),
  plan(
    'sampleNutritionShared',
    {
      name: 'Menú equilibrado de referencia',
      description: 'De la biblioteca común.',
      meals: REST,
      valuesTarget: target(90, 200, 60),
      ...{ owner: 'senvara', ownerName: 'Senvara', team: undefined, public: true },
    },
    -200,
  ),
]

/** A week of eating for whoever trains, and what goes with it. */
export function writeNutritionPlans() {
  for (const plan of PLANS) db.NutritionPlans.insert(plan)
  const waiting = PLANS[1]!
  db.ItemsToValidate.insert({
    ...waiting,
    ...{ _id: 'sampleWaitingNutrition', name: 'Vegetariana, primera semana', type: 'nutritionPlans' },
    ...{ owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro', validated: false, replaces: false },
    handedInAt: daysFromNow(-1),
  } as never)
}
