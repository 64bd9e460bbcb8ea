"""Where Blender's camera stands, and what it takes. Lengths are squares; the board's middle is the origin."""

import math

import bpy
import numpy as np
from mathutils import Matrix, Vector

# Of all pixels together: more would be less grainy, and take longer.
SAMPLES = 1_800_000
# Pixels a square, below which no one reads a character.
LEAST_SCALE = 17
# What may stand between the camera and the board, by its name.
HIDING = ("body", "head", "arm", "hand", "box", "cup")


def set_up_camera(look, longest, chance):
    """Returns where on the picture the grid's corners are, clockwise from the upper left one."""
    tilt = math.radians(chance.uniform(0, 10) if chance.random() < 0.3 else chance.uniform(0, 46))
    aside = math.radians(chance.uniform(-48, 48) if chance.random() < 0.25 else chance.triangular(-20, 20))
    distance = chance.uniform(11, 36)
    target = Vector((chance.uniform(-1.5, 1.5), chance.uniform(-1.5, 1.5), 0))
    back = Vector((math.sin(tilt) * math.sin(aside), -math.sin(tilt) * math.cos(aside), math.cos(tilt)))
    right = Vector((math.cos(aside), math.sin(aside), 0))
    turned = Matrix((right, back.cross(right), back)).transposed() @ Matrix.Rotation(chance.triangular(-0.12, 0.12), 3, "Z")
    place = Matrix.Translation(target + distance * back) @ turned.to_4x4()

    def see(x, y):
        seen = place.inverted() @ Vector((x, y, 0))
        return seen.x / -seen.z, -seen.y / -seen.z

    half = 4.5 * look["ratio"]
    corners = np.array([see(x, y) for x, y in ((-4, half), (4, half), (4, -half), (-4, -half))])
    size, scale, shift = frame(corners, longest or chance.uniform(450, 820), chance)
    camera = bpy.data.cameras.new("camera")
    camera.sensor_fit, camera.sensor_width = "HORIZONTAL", 36
    camera.lens = 36 * scale / size[0]
    middle = size / 2
    camera.shift_x, camera.shift_y = (middle[0] - shift[0]) / size[0], (shift[1] - middle[1]) / size[0]
    if chance.random() < 0.15:
        camera.dof.use_dof = True
        camera.dof.focus_distance = distance * chance.uniform(0.85, 1.1)
        camera.dof.aperture_fstop = camera.lens / 1000 / chance.uniform(0.05, 0.35)
    thing = bpy.data.objects.new("camera", camera)
    thing.matrix_world = place
    bpy.context.collection.objects.link(thing)
    bpy.context.scene.camera = thing
    return corners * scale + shift, size


def clear_view(scene):
    """Takes away what hides corners or pieces from the camera: nobody could tell what stands there."""
    half = 4.5 * scene["look"]["ratio"]
    bpy.context.view_layer.update()
    stage, tree = bpy.context.scene, bpy.context.evaluated_depsgraph_get()
    eye = stage.camera.location
    for x, y in [(-4, half), (4, half), (4, -half), (-4, -half), *[(one["x"] - 4, half - one["y"]) for one in scene["laid"]]]:
        aim = Vector((x, y, 0.05))
        while True:
            is_hit, *_, thing, _ = stage.ray_cast(tree, eye, aim - eye)
            if not is_hit or thing.name.split(".")[0] not in HIDING:
                break
            bpy.data.objects.remove(bpy.data.objects[thing.name])
            tree = bpy.context.evaluated_depsgraph_get()


def frame(corners, longest, chance):
    """The picture's size, its pixels for what is one wide at a distance of one, and where the camera's axis hits it."""
    least, most = corners.min(0), corners.max(0)
    board = most - least
    shape = chance.choice([3 / 4, 4 / 3, 9 / 16, 16 / 9, 1, "cut", "cut", "cut"])
    ratio = board[0] / board[1] * chance.uniform(0.8, 1.25) if shape == "cut" else shape
    size = np.round(longest * np.array([min(1, ratio), min(1, 1 / ratio)]))
    share = chance.uniform(0.72, 0.92) if shape == "cut" else chance.choice([chance.uniform(0.6, 0.9), chance.uniform(0.35, 0.7)])
    fitting = (size / board).min()
    least_scale = LEAST_SCALE * 8 / board[0]
    scale = max(fitting * share, min(least_scale, fitting * 0.9))
    room = size - board * scale
    return size, scale, room * [chance.triangular(0.1, 0.9), chance.triangular(0.1, 0.9)] - least * scale


def render(size, path):
    scene = bpy.context.scene
    scene.render.engine = "CYCLES"
    scene.render.threads_mode, scene.render.threads = "FIXED", 1
    scene.render.resolution_x, scene.render.resolution_y = [int(side) for side in size]
    cycles = scene.cycles
    cycles.samples = max(5, round(SAMPLES / size.prod()))
    cycles.use_denoising, cycles.use_adaptive_sampling = False, False
    cycles.max_bounces, cycles.diffuse_bounces, cycles.glossy_bounces = 2, 1, 1
    cycles.sample_clamp_indirect, cycles.sample_clamp_direct = 2, 8
    cycles.caustics_reflective = cycles.caustics_refractive = False
    smooth_light(scene)
    scene.render.image_settings.file_format = "OPEN_EXR"
    scene.render.filepath = str(path)
    bpy.ops.render.render(write_still=True)
    image = bpy.data.images.load(str(path))
    pixels = np.empty(4 * int(size.prod()), np.float32)
    image.pixels.foreach_get(pixels)
    path.unlink()
    return pixels.reshape(int(size[1]), int(size[0]), 4)[::-1, :, :3]


def smooth_light(scene):
    """Few samples make light grainy, but not what it falls on: the light alone is smoothed, on each face for itself."""
    layer = scene.view_layers[0]
    for name in ("diffuse_direct", "diffuse_indirect", "diffuse_color", "glossy_direct", "glossy_indirect", "glossy_color"):
        setattr(layer, f"use_pass_{name}", True)
    layer.use_pass_normal = layer.use_pass_position = layer.use_pass_environment = True
    scene.use_nodes = True
    tree = scene.node_tree
    tree.nodes.clear()

    def node(kind, *values, **settings):
        made = tree.nodes.new(f"CompositorNode{kind}")
        for name, value in settings.items():
            setattr(made, name, value)
        for socket, value in zip(made.inputs, values):
            if isinstance(value, bpy.types.NodeSocket):
                tree.links.new(value, socket)
            else:
                socket.default_value = value
        return made.outputs

    def join(one, other, way):
        return node("MixRGB", 1.0, one, other, blend_type=way)[0]

    seen = node("RLayers")
    normal, position = node("SeparateXYZ", seen["Normal"]), node("SeparateXYZ", seen["Position"])
    face = node("CombineXYZ", normal[0], normal[1], position[2])[0]
    parts = []
    for kind, colour in (("Diff", "DiffCol"), ("Gloss", "GlossCol")):
        light = join(seen[f"{kind}Dir"], seen[f"{kind}Ind"], "ADD")
        smooth = node("Bilateralblur", light, face, iterations=1, sigma_color=0.1, sigma_space=1.5)[0]
        parts.append(join(smooth, seen[colour], "MULTIPLY"))
    node("Composite", join(join(*parts, "ADD"), seen["Env"], "ADD"))
