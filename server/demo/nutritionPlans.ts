import type { FoodInMeal, Meal, MealOption, NutritionPlan } from '@/both/contract/nutritionPlans'
import { totalsOf, valuesFor, withEnergy } from '@/both/nutrition'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const translated = (words: string) => {
  const [es = '', en = ''] = words.split('~')
  return { es, en, default: es }
}
type Translated = ReturnType<typeof translated>

// Each line has the Spanish and the English name, the type, the values for 100 g (kcal, protein, carbohydrates, fat and
// fibre), and household measures with their grams.
export const FOODS = `
Copos de avena~Rolled oats|specific|372|13.5|58.7|7|10|Cucharada sopera~Tablespoon:10,Taza~Cup:80
Yogur griego natural~Plain Greek yoghurt|specific|97|9|4|5||Unidad~Piece:125
Leche semidesnatada~Semi-skimmed milk|specific|46|3.5|4.8|1.6||Vaso~Glass:200
Plátano~Banana|specific|89|1.1|22.8|0.3|2.6|Unidad~Piece:120
Frutos rojos~Berries|specific|43|1.1|9.6|0.4|5.3|Puñado~Handful:60
Nueces~Walnuts|specific|654|15.2|13.7|65.2|6.7|Unidad~Piece:5,Puñado~Handful:30
Pan integral de centeno~Wholemeal rye bread|specific|259|8.5|48.3|3.3|5.8|Rebanada~Slice:35
Huevo de gallina~Egg|specific|150|12.5|0.7|11.1||Unidad~Piece:60
Aguacate~Avocado|specific|160|2|8.5|14.7|6.7|Media unidad~Half a piece:100
Tomate~Tomato|specific|18|0.9|3.9|0.2|1.2|Unidad~Piece:120
Aceite de oliva virgen extra~Extra virgin olive oil|specific|899|0|0|99.9||Cucharada sopera~Tablespoon:10,Cucharadita~Teaspoon:5
Pechuga de pollo~Chicken breast|specific|112|23.3|0|2.1||Filete~Fillet:130
Salmón~Salmon|specific|208|20.4|0|13.4||Rodaja~Steak:150
Atún al natural~Tuna in water|specific|108|25.2|0|0.7||Lata~Can:56
Arroz basmati cocido~Boiled basmati rice|specific|130|2.7|28.2|0.3|0.4|Taza~Cup:160
Lentejas cocidas~Boiled lentils|specific|116|9|20.1|0.4|7.9|Cucharón~Ladle:90
Patata cocida~Boiled potato|specific|86|1.7|20|0.1|1.8|Unidad mediana~Medium piece:150
Brócoli~Broccoli|specific|34|2.8|6.6|0.4|2.6|Taza~Cup:90
Ensalada variada~Mixed salad|specific|20|1.3|3.3|0.2|1.6|Plato~Plate:150
Calabacín~Courgette|specific|17|1.2|3.1|0.3|1|Unidad~Piece:200
Manzana~Apple|specific|52|0.3|13.8|0.2|2.4|Unidad~Piece:180
Queso fresco batido 0 %~Fat-free quark|specific|46|8|3.5|0.1||Unidad~Piece:250
Requesón~Ricotta|specific|98|11.1|3.4|4.3||Cucharada sopera~Tablespoon:25
Chocolate negro 85 %~85% dark chocolate|specific|580|10|22|46|12|Onza~Square:10
Fruta de temporada~Fruit in season|generic|52|0.6|12.5|0.3|2.2|Manzana~Apple:100,Pera~Pear:90,Naranja~Orange:115,Kiwi~Kiwi:85,Fresas~Strawberries:145
Pescado blanco~White fish|generic|82|18|0|0.9||Merluza~Hake:100,Bacalao~Cod:98,Lenguado~Sole:105,Rape~Monkfish:110
Proteína de suero~Whey protein|supplement|390|78|7|6||Cacito~Scoop:30
`
  .trim()
  .split('\n')
  .map((line, index): FoodInMeal => {
    const [names = '', type, energy, protein, carbs, fat, fiber, measures = ''] = line.split('|')
    const values = {
      energy: Number(energy),
      protein: Number(protein),
      carbs: Number(carbs),
      fat: Number(fat),
    }
    const all = { ...values, ...(fiber && { fiber: Number(fiber) }) }
    const options = (language: keyof Translated) =>
      measures.split(',').map(measure => {
        const [words = '', grams] = measure.split(':')
        return { optionName: translated(words)[language], optionValue: Number(grams) }
      })
    return {
      _id: `sampleMealFood${index + 1}`,
      name: translated(names).es,
      names: translated(names),
      type: type as FoodInMeal['type'],
      ...all,
      options: { es: options('es'), en: options('en'), default: options('es') },
      valuesQuantity: { quantity: 100, ...all },
    }
  })

/** Reads a text such as "2 Rebanada de Pan integral" or "150 Salmón". Without a measure, the number is in grams. */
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
  mealId: 100_000 + ++meals,
  mealName,
  mealDescription,
  selectedOption: 0,
  option: options.map(option),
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
  _id,
  owner: PROFESSIONAL,
  ownerName: 'Laura Moreno Gil',
  team: PROFESSIONAL,
  public: false,
  removed: false,
  createdAt: daysFromNow(days),
  updatedAt: daysFromNow(days),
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
      owner: COLLABORATORS[0]!,
      ownerName: 'Diego Navarro',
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
      owner: 'senvara',
      ownerName: 'Senvara',
      team: undefined,
      public: true,
    },
    -200,
  ),
]

/** Writes the nutrition plans of the library, and one that waits for approval. */
export function writeNutritionPlans() {
  for (const plan of PLANS) db.NutritionPlans.insert(plan)
  const waiting = PLANS[1]!
  db.ItemsToValidate.insert({
    ...waiting,
    _id: 'sampleWaitingNutrition',
    name: 'Vegetariana, primera semana',
    type: 'nutritionPlans',
    owner: COLLABORATORS[0]!,
    ownerName: 'Diego Navarro',
    validated: false,
    replaces: false,
    handedInAt: daysFromNow(-1),
  } as never)
}
