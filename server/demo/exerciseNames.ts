/**
 * The exercises by their tags in Spanish and English. Each line has the Spanish and the English name, and sometimes the
 * id of a YouTube video.
 */
export const EXERCISES = {
  'piernas, barra | legs, barbell': `
    Sentadilla frontal = Front squat
    Sentadilla al cajón = Box squat
    Sentadilla con pausa = Pause squat
    Peso muerto convencional = Conventional deadlift = op9kVnSso6Q
    Peso muerto sumo = Sumo deadlift
    Peso muerto desde bloques = Block pull
    Buenos días = Good morning
    Zancada inversa con barra = Barbell reverse lunge
    Subida al cajón con barra = Barbell step-up`,
  'piernas, mancuernas | legs, dumbbells': `
    Sentadilla goblet = Goblet squat
    Sentadilla búlgara = Bulgarian split squat
    Zancada andando con mancuernas = Dumbbell walking lunge
    Zancada lateral = Side lunge
    Peso muerto a una pierna = Single-leg deadlift
    Subida al cajón con mancuernas = Dumbbell step-up
    Elevación de talones de pie = Standing calf raise`,
  'piernas, máquina | legs, machine': `
    Prensa de piernas = Leg press = IZxyjW7MPJQ
    Extensión de cuádriceps = Leg extension = YyvSfVjQeL0
    Curl femoral tumbado = Lying leg curl = 1Tq3QdYUuHs
    Curl femoral sentado = Seated leg curl
    Sentadilla hack = Hack squat
    Elevación de talones sentado = Seated calf raise
    Aductores en máquina = Hip adduction machine
    Abductores en máquina = Hip abduction machine`,
  'piernas, peso corporal | legs, bodyweight': `
    Sentadilla sin peso = Bodyweight squat
    Sentadilla con salto = Jump squat
    Sentadilla isométrica en la pared = Wall sit
    Pistol squat asistida = Assisted pistol squat
    Curl nórdico = Nordic hamstring curl
    Salto al cajón = Box jump
    Zancada con salto = Jumping lunge`,
  'glúteos, barra | glutes, barbell': `
    Hip thrust con barra = Barbell hip thrust
    Puente de glúteos con barra = Barbell glute bridge`,
  'glúteos, banda elástica | glutes, resistance band': `
    Paso lateral con banda = Banded lateral walk
    Abducción de cadera con banda = Banded hip abduction
    Patada de glúteo con banda = Banded glute kickback
    Almeja con banda = Banded clamshell
    Puente de glúteos con banda = Banded glute bridge`,
  'glúteos, polea | glutes, cable': `
    Patada de glúteo en polea = Cable glute kickback
    Pull-through en polea = Cable pull-through`,
  'glúteos, peso corporal | glutes, bodyweight': `
    Puente de glúteos = Glute bridge
    Puente de glúteos a una pierna = Single-leg glute bridge
    Frog pump = Frog pump`,
  'pecho, barra | chest, barbell': `
    Press inclinado con barra = Incline barbell press
    Press declinado con barra = Decline barbell press
    Press de suelo = Floor press`,
  'pecho, mancuernas | chest, dumbbells': `
    Press plano con mancuernas = Flat dumbbell press
    Press inclinado con mancuernas = Incline dumbbell press
    Aperturas con mancuernas = Dumbbell fly
    Pullover con mancuerna = Dumbbell pullover`,
  'pecho, máquina | chest, machine': `
    Press de pecho en máquina = Machine chest press
    Contractora de pecho = Pec deck`,
  'pecho, polea | chest, cable': `
    Cruce de poleas = Cable crossover
    Cruce de poleas bajo = Low cable crossover`,
  'pecho, peso corporal | chest, bodyweight': `
    Flexiones = Push-up = IODxDxX7oi4
    Flexiones con rodillas apoyadas = Knee push-up
    Flexiones con pies elevados = Feet-elevated push-up
    Flexiones diamante = Diamond push-up
    Fondos en paralelas = Parallel bar dip`,
  'espalda, barra | back, barbell': `
    Remo con barra = Barbell row
    Remo Pendlay = Pendlay row
    Remo en T = T-bar row`,
  'espalda, mancuernas | back, dumbbells': `
    Remo con apoyo en banco = Chest-supported row
    Remo renegado = Renegade row
    Encogimientos con mancuernas = Dumbbell shrug`,
  'espalda, polea | back, cable': `
    Jalón al pecho = Lat pulldown = CAwf7n6Luuc
    Jalón con agarre neutro = Neutral-grip pulldown
    Remo sentado en polea = Seated cable row = GZbfZ033f74
    Pullover en polea con brazos rectos = Straight-arm pulldown
    Face pull = Face pull`,
  'espalda, peso corporal | back, bodyweight': `
    Dominadas = Pull-up = eGo4IYlbE5g
    Dominadas supinas = Chin-up
    Dominadas con banda elástica = Band-assisted pull-up
    Remo invertido = Inverted row
    Superman = Superman
    Hiperextensiones = Back extension`,
  'hombros, barra | shoulders, barbell': `
    Press militar = Overhead press = 2yjwXTZQDDI
    Push press = Push press
    Remo al mentón = Upright row`,
  'hombros, mancuernas | shoulders, dumbbells': `
    Press de hombros sentado = Seated shoulder press
    Press Arnold = Arnold press
    Elevaciones laterales = Lateral raise = 3VcKaXpzqRo
    Elevaciones frontales = Front raise
    Pájaros = Reverse fly`,
  'hombros, banda elástica | shoulders, resistance band': `
    Rotación externa con banda = Banded external rotation
    Separación de banda = Band pull-apart
    Dislocaciones con banda = Band dislocate`,
  'brazos, barra | arms, barbell': `
    Curl con barra = Barbell curl
    Curl en banco Scott = Preacher curl
    Press francés = Skull crusher
    Press de banca con agarre cerrado = Close-grip bench press`,
  'brazos, mancuernas | arms, dumbbells': `
    Curl alterno con mancuernas = Alternating dumbbell curl = ykJmrZ5v0Oo
    Curl martillo = Hammer curl
    Curl concentrado = Concentration curl
    Extensión de tríceps sobre la cabeza = Overhead triceps extension
    Patada de tríceps = Triceps kickback`,
  'brazos, polea | arms, cable': `
    Extensión de tríceps en polea = Triceps pushdown
    Extensión de tríceps con cuerda = Rope pushdown
    Curl de bíceps en polea = Cable curl`,
  'core, peso corporal | core, bodyweight': `
    Plancha lateral = Side plank
    Plancha con toque de hombros = Plank shoulder tap
    Bicho muerto = Dead bug
    Perro de muestra = Bird dog
    Hollow hold = Hollow hold
    Abdominal clásico = Crunch
    Abdominal bicicleta = Bicycle crunch
    Elevación de piernas colgado = Hanging leg raise
    Elevación de piernas tumbado = Lying leg raise
    Escaladores = Mountain climber
    Rueda abdominal = Ab wheel rollout`,
  'core, polea | core, cable': `
    Press Pallof = Pallof press
    Leñador en polea = Cable woodchop
    Abdominal en polea = Cable crunch`,
  'core, kettlebell | core, kettlebell': `
    Paseo del granjero = Farmer’s carry
    Paseo con una sola pesa = Suitcase carry
    Levantada turca = Turkish get-up`,
  'cardio, kettlebell | cardio, kettlebell': `
    Swing con kettlebell = Kettlebell swing
    Clean con kettlebell = Kettlebell clean
    Arrancada con kettlebell = Kettlebell snatch`,
  'cardio, peso corporal | cardio, bodyweight': `
    Burpees = Burpee
    Saltos de tijera = Jumping jack
    Rodillas al pecho = High knees
    Comba = Jump rope
    Sprints en el sitio = Sprint in place`,
  'cardio, máquina | cardio, machine': `
    Remo en ergómetro = Rowing machine
    Bicicleta de aire = Air bike
    Cinta inclinada = Incline treadmill walk
    Empuje de trineo = Sled push`,
  'movilidad, peso corporal | mobility, bodyweight': `
    Rotación torácica a cuatro patas = Quadruped thoracic rotation
    Postura del niño = Child’s pose
    Perro boca abajo = Downward dog
    La mejor movilidad del mundo = World’s greatest stretch
    Sentadilla profunda mantenida = Deep squat hold
    Movilidad de tobillo en la pared = Wall ankle mobility
    Estiramiento de isquiotibiales tumbado = Lying hamstring stretch
    Estiramiento del flexor de la cadera con la rodilla apoyada y el brazo contrario estirado hacia el techo = Half-kneeling hip flexor stretch with the opposite arm reaching for the ceiling
    90/90 de cadera = 90/90 hip switch`,
  'movilidad, rodillo | mobility, foam roller': `
    Rodillo en cuádriceps = Quad foam rolling
    Rodillo en la espalda alta = Upper back foam rolling
    Rodillo en gemelos = Calf foam rolling`,
}
