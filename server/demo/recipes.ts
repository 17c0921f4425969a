import { storeFile } from '../http/files'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

/** One recipe in each line: name, tags, ingredients, and the preparation after "~". */
const RECIPES = `
Ensalada de garbanzos y atún|comida, rápida|200 g de garbanzos cocidos, 1 lata de atún, tomate, pepino y cebolla morada.~Escurre los garbanzos, mézclalos con el resto y aliña con aceite, limón y perejil.
Gachas de avena con manzana|desayuno, vegetariana|50 g de avena, 200 ml de leche, 1 manzana y canela.~Cuece la avena en la leche cinco minutos. Añade la manzana en dados y la canela.
Salmón al horno con verduras|cena, pescado|1 lomo de salmón, calabacín, zanahoria y limón.~Hornea las verduras en tiras 15 minutos a 200 °C. Añade el salmón y deja 12 minutos más.
Pollo al curri con arroz|comida, para llevar|150 g de pechuga, 60 g de arroz, leche de coco ligera, cebolla y curri.~Dora el pollo con la cebolla, añade el curri y la leche de coco, y cuece diez minutos.
Tortitas de plátano y avena|desayuno, rápida|1 plátano, 2 huevos y 40 g de avena.~Tritura todo y haz tortitas pequeñas en una sartén antiadherente.
Crema de calabaza y zanahoria|cena, vegana|400 g de calabaza, 2 zanahorias, 1 puerro y caldo de verduras.~Cuece todo 20 minutos y tritura. Sirve con pipas de calabaza.
Lentejas estofadas con verduras|comida, vegana, para llevar|80 g de lentejas, zanahoria, pimiento, cebolla y pimentón.~Sofríe las verduras, añade las lentejas y el agua, y cuece 35 minutos.
Bol de yogur con frutos rojos|desayuno, rápida, vegetariana|200 g de yogur griego, un puñado de frutos rojos y 20 g de nueces.~Mezcla y sirve frío.
Wok de ternera y brócoli|cena, rápida|150 g de ternera en tiras, brócoli, pimiento y salsa de soja.~Saltea la ternera a fuego fuerte, retírala, saltea las verduras y junta todo con la salsa.
Merluza en salsa verde|comida, pescado|2 rodajas de merluza, ajo, perejil, guisantes y caldo de pescado.~Dora el ajo, añade el caldo y la merluza, y cuece ocho minutos moviendo la cazuela.
Tostada de aguacate y huevo|desayuno, rápida, vegetariana|1 rebanada de pan integral, medio aguacate y 1 huevo.~Aplasta el aguacate sobre el pan y pon encima el huevo a la plancha.
Gazpacho de sandía|verano, vegana|300 g de sandía, 2 tomates, pepino, vinagre y aceite.~Tritura todo y déjalo enfriar dos horas.
Quinoa con verduras asadas|comida, vegana, para llevar|60 g de quinoa, berenjena, calabacín y pimiento.~Asa las verduras 25 minutos y mézclalas con la quinoa cocida.
Hummus casero|merienda, vegana|200 g de garbanzos, 1 cucharada de tahini, limón, ajo y comino.~Tritura con un poco de agua hasta que quede fino.
Fajitas de pollo|cena, para compartir|150 g de pechuga, pimientos, cebolla y 2 tortillas de maíz.~Saltea todo en tiras con comino y pimentón, y rellena las tortillas.
Batido de recuperación|merienda, rápida|1 cacito de proteína, 1 plátano, 250 ml de leche y canela.~Bate y toma en la hora siguiente al entrenamiento.
Pasta integral con gambas|comida, pescado|70 g de pasta integral, 120 g de gambas, ajo, guindilla y perejil.~Saltea las gambas con el ajo y mezcla con la pasta y un poco del agua de cocción.
Berenjenas rellenas|cena, para llevar|1 berenjena, 100 g de carne picada, tomate y un poco de queso.~Asa la berenjena, vacíala, mezcla la pulpa con la carne y gratina.
Ensalada César ligera|comida, rápida|Lechuga romana, 120 g de pollo a la plancha, parmesano y salsa de yogur.~Mezcla la lechuga con la salsa y reparte el pollo por encima.
Tofu marinado con sésamo|cena, vegana|150 g de tofu firme, salsa de soja, jengibre y sésamo.~Marina el tofu media hora y dóralo por los dos lados.
Pudin de chía con mango|desayuno, vegana|25 g de chía, 200 ml de bebida de coco y medio mango.~Deja la chía en la bebida toda la noche y sirve con el mango.
Bacalao con tomate|comida, pescado|150 g de bacalao, tomate triturado, cebolla y laurel.~Haz el sofrito 15 minutos, añade el bacalao y cuece ocho más.
Bocaditos de dátil y cacao|merienda, vegana|100 g de dátiles, 50 g de almendras y 1 cucharada de cacao.~Tritura, forma bolas y guárdalas en la nevera.
Revuelto de setas y espárragos|cena, rápida, vegetariana|2 huevos, setas y espárragos verdes.~Saltea las verduras y añade los huevos a fuego bajo sin dejar de mover.
Pizza de coliflor|cena, vegetariana|400 g de coliflor, 1 huevo, mozzarella, tomate y orégano.~Ralla la coliflor, escúrrela bien, mézclala con el huevo y hornéala 20 minutos antes de cubrirla.
`

const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }
const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }

const recipeOf = (line: string) => {
  const [name = '', tags = '', description = ''] = line.split('|')
  return {
    name,
    tags: tags.split(', '),
    description: description.replaceAll('~', '\n\n'),
    url: false as const,
    images: false as const,
  }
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
      'Tortilla de espinacas|cena, rápida|3 huevos y 100 g de espinacas.~Saltea las espinacas, mézclalas con los huevos batidos y cuaja la tortilla a fuego lento.',
    ),
    ...BY_MEMBER,
    ...dates,
    createdAt: daysFromNow(-1),
    type: 'recipes',
    validated: false,
    handedInAt: daysFromNow(-1),
    replaces: false,
  })
}

/** The colors of the plate and of the three foods on it. */
const PLATES = [
  ['#f4e3c1', '#d97706', '#65a30d', '#b91c1c'],
  ['#d9ead3', '#fb923c', '#166534', '#facc15'],
  ['#dbe7f3', '#f87171', '#84cc16', '#a16207'],
  ['#f3dbe0', '#7c3aed', '#f59e0b', '#15803d'],
  ['#e5e0d8', '#92400e', '#4d7c0f', '#ef4444'],
  ['#d8efe9', '#eab308', '#dc2626', '#3f6212'],
]
const drawing = ([ground, first, second, third]: string[], turn: number) =>
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 360" width="640" height="360">' +
  `<path fill="${ground}" d="M0 0h640v360H0z"/><circle cx="320" cy="188" r="150" fill="#0001"/>` +
  '<circle cx="320" cy="180" r="146" fill="#fff"/><circle cx="320" cy="180" r="112" fill="#f1f3f5"/>' +
  `<g transform="rotate(${turn} 320 180)"><path fill="${first}" d="M320 84a96 96 0 0 1 83 144l-83-48z"/>` +
  `<path fill="${second}" d="M403 228a96 96 0 0 1-166 0l83-48z"/><path fill="${third}" d="M237 228a96 96 0 0 1 83-144v96z"/></g></svg>`

/** Adds one to three pictures to most recipes. */
export async function addRecipePictures() {
  const meta = { type: 'recipePhoto', professionalId: PROFESSIONAL }
  const draw = (colors: string[], at: number) =>
    storeFile('Images', `recipe${at + 1}.svg`, Buffer.from(drawing(colors, at * 40)), meta)
  const pictures = (await Promise.all(PLATES.map(draw))).map(({ _id }) => _id)
  return () => {
    db.Recipes.find().forEach(({ _id }, at) => {
      if (at % 4 === 3) return
      const images = [0, 1, 2].slice(0, 1 + (at % 3)).map(next => pictures[(at + next) % pictures.length]!)
      db.Recipes.change(_id, recipe => Object.assign(recipe, { images }))
    })
  }
}
